import { PassThrough } from 'node:stream'
import { expect, test } from 'vitest'
import { type Attached, connectDevTools } from './devtools.ts'

test('a command that comes too late for its page takes the answer of no other', async () => {
  const [toChromium, fromChromium] = [new PassThrough(), new PassThrough()]
  const tell = (message: object) => fromChromium.write(`${JSON.stringify(message)}\0`)
  const posted = () => JSON.parse(String(toChromium.read()).slice(0, -1))
  const browser = connectDevTools(toChromium, fromChromium)
  const attached = new Promise<Attached>((resolve) => browser.on('Target.attachedToTarget', resolve))
  tell({ method: 'Target.attachedToTarget', params: { sessionId: 'page' } })
  const { session: page } = await attached

  const late = page.command('Page.reload')
  const { id: lateId } = posted()
  const wanted = browser.command('Target.createTarget')
  const { id } = posted()
  tell({ id: lateId, error: { message: 'Session with given id not found.' } })
  tell({ id, result: 'window' })
  tell({ method: 'Target.detachedFromTarget', params: { sessionId: 'page' } })
  expect(await wanted).toBe('window')
  await expect(late).rejects.toThrow('The page is gone.')
})
