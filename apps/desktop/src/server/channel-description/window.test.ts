/*
 * Drives the running app, connected to a voice server, through the window in which people write
 * channel descriptions. The tests share one app, one server and one connection, so each closes its
 * description window before the next begins. Requests go through the pages themselves with `ask`,
 * and `soon` waits for effects that no reply announces.
 */
import type { RequestChannel, RequestInput, RequestReply } from '@brondal/shared/messages/index.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type RunningApp, startApp } from '../../testing/app-driver.ts'

/** It only notes what becomes of descriptions. */
const PAGE = `<!doctype html><script>
  heard = []
  brondal.on('app.channelDescriptionApplied', ({ description }) => heard.push(description))
  brondal.on('app.channelDescriptionUnclaimed', () => heard.push('unclaimed'))
  brondal.on('app.channelDescriptionPreviewCleared', () => heard.push('cleared'))
</script>`

let server: VoiceServer
let app: RunningApp
/**
 * Still null while the app connects and lists its tabs, so those two calls go out without an id.
 */
let connectionId: string | null = null

beforeAll(async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  server = await startVoiceServer()
  app = await startApp({ page: PAGE })
  await ask(app.page, 'connection.connect', { address: `127.0.0.1:${server.port}`, nickname: 'Ada' })
  connectionId = (await ask(app.page, 'connection.listTabs')).activeConnectionId
})
afterAll(async () => {
  await app.close()
  await server.close()
})

function ask<Channel extends RequestChannel>(
  page: Page,
  name: Channel,
  payload?: RequestInput<Channel>,
): Promise<RequestReply<Channel>> {
  // JSON.stringify gives undefined for undefined, and the template turns that into the word, which
  // is a valid argument in the evaluated call. Listing the tabs thus becomes
  // `"connection.listTabs",undefined,undefined`.
  const call = [name, payload, connectionId ?? undefined].map((given) => `${JSON.stringify(given)}`).join()
  return page.evaluate(`brondal.invoke(${call})`) as Promise<RequestReply<Channel>>
}

test('a description goes back to the window that asked for it, as long as that is there', async () => {
  await ask(app.page, 'app.openChannelEditWindow', { mode: 'create' })
  const editor = await app.pageOf('channel-edit')
  const open = (initialDescription: string) =>
    ask(editor, 'app.openChannelDescriptionWindow', { mode: 'form', source: 'editor', initialDescription })

  await open('First')
  const writer = await app.pageOf('channel-description')
  const addressBefore = writer.url()
  await open('Second')
  // Both requests name the same mode and source, so only the counter in the address can tell them
  // apart. The page stays the same one.
  await soon(async () => expect(writer.url()).not.toBe(addressBefore))
  expect(await ask(writer, 'app.getChannelDescriptionState')).toMatchObject({
    ...{ mode: 'form', source: 'editor', initialDescription: 'Second', showPreview: false },
  })
  // The window may be gone before it hears the answer.
  ask(writer, 'app.applyChannelDescription', { description: 'Third', source: 'editor' }).catch(() => {})
  // The editor hears the text first. 'cleared' follows because the closing of the writing window
  // ends its preview.
  await soon(async () => expect(await editor.evaluate('heard')).toEqual(['Third', 'cleared']))
  expect(writer.isClosed()).toBe(true)

  await open('Fourth')
  const next = await app.pageOf('channel-description')
  // The editor turns to another channel, so the text being written has lost the place it was meant
  // for.
  await ask(app.page, 'app.openChannelEditWindow', { mode: 'edit', channelId: 'ch-1' })
  await soon(async () => expect(await next.evaluate('heard')).toEqual(['unclaimed']))
  await open('Fifth')
  await editor.close()
  // Only one more has come: the listeners left from 'Fourth' stay silent, since the window shows
  // the state of 'Fifth' by now.
  await soon(async () => expect(await next.evaluate('heard')).toEqual(['unclaimed', 'unclaimed']))
  await next.close()
})

test('what people have begun is lost only when they say so', async () => {
  const open = (initialDescription: string) =>
    ask(app.page, 'app.openChannelDescriptionWindow', { channelId: 'ch-1', initialDescription })
  await open('First')
  const writer = await app.pageOf('channel-description')
  const shown = async () => (await ask(writer, 'app.getChannelDescriptionState'))?.initialDescription
  async function answer({ discards }: { discards: boolean }) {
    // Keys pressed before the question has the focus would go to the page instead.
    await soon(async () => expect(await writer.evaluate('document.activeElement.tagName')).toBe('DIV'))
    if (discards) {
      // Enter alone keeps the text. Shift and Tab move the focus to the answer that discards it.
      await writer.keyboard.down('Shift')
      await writer.keyboard.press('Tab')
      await writer.keyboard.up('Shift')
    }
    await writer.keyboard.press('Enter')
  }
  await ask(writer, 'app.noteUnsaved', true)
  // Not awaited yet, because the request stays open until the question is answered.
  const refused = open('Second')
  await answer({ discards: false })
  await refused
  expect(await shown()).toBe('First')

  const allowed = open('Second')
  await answer({ discards: true })
  await allowed
  expect(await shown()).toBe('Second')

  await writer.evaluate('close()')
  await answer({ discards: false })
  expect(await shown()).toBe('Second')
  await ask(writer, 'app.noteUnsaved', false)
  // The page goes away during this call, so its failure is ignored and the closed window is what
  // counts.
  writer.evaluate('close()').catch(() => {})
  await soon(() => expect(writer.isClosed()).toBe(true))
})

test('whoever asks for a preview sees it beside the window in which they write', async () => {
  const placeOf = async (mode: 'server' | 'form') => {
    await ask(app.page, 'app.openChannelDescriptionWindow', { mode, channelId: 'ch-1' })
    const writer = await app.pageOf('channel-description')
    const left = await soon(async () => {
      // The window has its place only once it has its size, so the width is awaited before the
      // position is read.
      expect(await writer.evaluate('innerWidth')).toBe(560)
      return Number(await writer.evaluate('screenX'))
    })
    await writer.close()
    return left
  }
  // With a channel id, the server mode shows a preview unless told otherwise, and the form mode
  // does not. Only the first window therefore opens beside the one that asked.
  expect(await placeOf('server')).toBeLessThan(await placeOf('form'))
})
