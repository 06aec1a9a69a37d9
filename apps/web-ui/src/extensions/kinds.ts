import { PACK_CATALOG_TYPES, type PackCatalogType } from '@brondal/shared/pack-catalog/types.ts'
import type { ExtensionKind } from '../store/extension-kind.ts'
import type { Subject } from '../store/subject.ts'
import { SUBJECTS } from '../subjects.ts'

export type NamedKind = ExtensionKind & { type: PackCatalogType }

/** What people can add to the program, as the subjects name it. */
export async function loadExtensionKinds(): Promise<NamedKind[]> {
  const loaders: Subject<object>['extensions'] = Object.assign(
    {},
    ...Object.values<Subject<object>>(SUBJECTS).map(({ extensions }) => extensions),
  )
  const kinds = PACK_CATALOG_TYPES.map(async (type) => {
    const kind = await loaders?.[type]?.()
    return kind ? [{ ...kind, type }] : []
  })
  return (await Promise.all(kinds)).flat()
}
