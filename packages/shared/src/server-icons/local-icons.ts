/** The icons of our own that groups can bear on every server. */
export const LOCAL_ICONS = [100, 200, 300, 500, 600]

/** Icons with higher ids are files on the server. */
const LAST_LOCAL_ID = 1000
export const isLocalIcon = (iconId: number): boolean => iconId <= LAST_LOCAL_ID

/** The icon in our sheet, or undefined when the id is none of ours. */
export const localIconSprite = (iconId: number): string | undefined =>
  LOCAL_ICONS.includes(iconId) ? `client-group_${iconId}` : undefined
