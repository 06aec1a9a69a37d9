import { connect } from 'node:net'

type Node = { id: number; pid?: number; name: string | null; nodes: Node[]; floating_nodes: Node[] }

const ANSWER_WITHIN_MS = 2000
const RUN_COMMAND = 0
const GET_TREE = 4

/**
 * Gives a window the keyboard, wherever it is. Sway only marks one that asks for it by itself, and what people type
 * next would go to the window before.
 */
export async function focusInSway(processId: number | undefined, title: string): Promise<void> {
  const root = (await ask(GET_TREE)) as Node
  const window = allIn(root).find(({ pid, name }) => pid === processId && name === title)
  if (window) await ask(RUN_COMMAND, `[con_id=${window.id}] focus`)
}

const allIn = (node: Node): Node[] => [node, ...[...node.nodes, ...node.floating_nodes].flatMap(allIn)]

const MAGIC = 'i3-ipc'
const HEADER_BYTES = MAGIC.length + 8

async function ask(type: number, text = ''): Promise<unknown> {
  const socket = connect(process.env.SWAYSOCK!)
  socket.setTimeout(ANSWER_WITHIN_MS, () => socket.destroy(new Error('Sway does not answer.')))
  const question = Buffer.alloc(HEADER_BYTES)
  question.write(MAGIC)
  question.writeUInt32LE(text.length, MAGIC.length)
  question.writeUInt32LE(type, MAGIC.length + 4)
  socket.write(Buffer.concat([question, Buffer.from(text)]))
  let answer = Buffer.alloc(0)
  for await (const part of socket) {
    answer = Buffer.concat([answer, part])
    const isWhole =
      answer.length >= HEADER_BYTES && answer.length >= HEADER_BYTES + answer.readUInt32LE(MAGIC.length)
    if (isWhole) break
  }
  return JSON.parse(answer.toString('utf8', HEADER_BYTES))
}
