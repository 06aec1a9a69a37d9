/** What people can add to the program, in the order in which they see it. */
export const PACK_CATALOG_TYPES = ['soundpack', 'theme', 'plugin'] as const
export type PackCatalogType = (typeof PACK_CATALOG_TYPES)[number]
