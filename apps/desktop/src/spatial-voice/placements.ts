import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'

/** In units of the dialog's grid. */
type Placement = { uiX: number; uiZ: number }
type Row = Placement & { nickname: string }

/** Those placed last stay. */
const MOST_PLACEMENTS = 1000

/** Where people have put others in the grid, by nickname: so they stand there again tomorrow, and on any server. */
export function createPlacements(path: string) {
  const placements = new Map<string, Row>()
  const keyOf = (nickname: string) => nickname.trim().toLowerCase()

  function put({ nickname, uiX, uiZ }: Row): void {
    const key = keyOf(nickname)
    if (!key) return
    placements.delete(key)
    placements.set(key, { nickname: nickname.trim(), uiX, uiZ })
    if (placements.size > MOST_PLACEMENTS) placements.delete(placements.keys().next().value!)
  }

  function save(): void {
    // Older versions read the switch. Only plugins turn it on.
    const data = { enabled: false, placements: [...placements.values()] }
    saveJson(path, data, { pretty: true }).catch(() => {})
  }

  for (const row of readRows(path)) put(row)

  return {
    of: (nickname: string): Placement | undefined => placements.get(keyOf(nickname)),
    put(rows: readonly Row[]): void {
      const isNew = ({ nickname, uiX, uiZ }: Row) => {
        const known = placements.get(keyOf(nickname))
        return known?.uiX !== uiX || known.uiZ !== uiZ
      }
      const changed = rows.filter(isNew)
      for (const row of changed) put(row)
      if (changed.length > 0) save()
    },
    clear(): void {
      if (placements.size === 0) return
      placements.clear()
      save()
    },
  }
}

/** Earlier versions called them clients. */
function readRows(path: string): Row[] {
  const file = readJsonFile(path)
  const { placements, clients } = Object(file.ok && file.data) as Record<string, unknown>
  return [placements, clients].flatMap((rows) => (Array.isArray(rows) ? rows.flatMap(readRow) : []))
}

function readRow(row: unknown): Row[] {
  const { nickname, uiX, uiZ } = Object(row) as Record<string, unknown>
  return typeof nickname === 'string' ? [{ nickname, uiX: Number(uiX) || 0, uiZ: Number(uiZ) || 0 }] : []
}
