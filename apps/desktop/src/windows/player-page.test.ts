import { startVideoSite } from '@brondal/video-site/server.ts'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from '../testing/app-driver.ts'

test('the player of the site obeys our window, and reaches nothing of it', async () => {
  const site = await startVideoSite()
  onTestFinished(() => site.close())
  const app = await startApp({ env: { BRONDAL_VIDEO_SITE: site.url } })
  onTestFinished(async () => {
    await app.close()
  })
  await app.page.waitForFunction('window.brondal')
  // As `connectPlayer` of the pages does.
  await app.page.evaluate(`{
    const origin = location.origin.replace('desktop', 'player')
    const frame = document.createElement('iframe')
    frame.sandbox = 'allow-scripts allow-same-origin'
    frame.allow = 'autoplay'
    frame.src = origin
    const { port1, port2 } = new MessageChannel()
    frame.onload = () => frame.contentWindow.postMessage(null, origin, [port2])
    globalThis.heard = []
    port1.onmessage = ({ data }) => heard.push(data)
    globalThis.tell = (command) => port1.postMessage(command)
    document.body.append(frame)
    tell({ type: 'load', videoId: 'abcdefghijk' })
  }`)
  const hears = (condition: string) => app.page.waitForFunction(`heard.some((report) => ${condition})`)
  await hears("report.state === 'playing'")
  await app.page.evaluate("tell({ type: 'pause' })")
  await hears("report.state === 'paused'")
  await app.page.evaluate("tell({ type: 'seek', time: 60 })")
  await hears("report.state === 'paused' && report.time === 60")

  const reached = `[
    () => parent.document,
    () => top.brondal,
    () => brondal,
    () => { top.location = 'about:blank' },
    () => open('about:blank').document,
  ].filter((reach) => {
    try {
      reach()
      return true
    } catch {
      return false
    }
  }).map(String)`
  const [, ...foreign] = app.page.frames()
  expect(foreign).toHaveLength(2)
  // Chromium writes a name in place of each address that a page may not know.
  const learned = `new Promise((resolve) => {
    const connection = new RTCPeerConnection()
    const hosts = []
    const end = () => resolve(hosts.filter((host) => !host.endsWith('.local')))
    connection.onicecandidate = ({ candidate }) => (candidate?.candidate ? hosts.push(candidate.address) : end())
    connection.createDataChannel('')
    connection.setLocalDescription()
    // On a computer without any network, Chromium does not say that there are no more.
    setTimeout(end, 2000)
  })`
  for (const frame of foreign) {
    expect(await frame.evaluate(reached)).toEqual([])
    expect(await frame.evaluate('Notification.permission')).toBe('denied')
    expect(await frame.evaluate(learned)).toEqual([])
  }
})
