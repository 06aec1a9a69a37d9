import { app, BrowserWindow, type BrowserWindowOptions, protocol } from '../index.ts'

// A window, its dialog, two that come unasked and one that a page opens, each with a page of its own colour.
app.setPath('userData', process.env.USER_DATA!)
app.firstPage = 'test-app://page'
await app.requestSingleInstanceLock()
protocol.handle('test-app', ({ url }) => {
  const { title, color } = Object.fromEntries(new URL(url).searchParams)
  const headers = { 'content-type': 'text/html' }
  return new Response(`<title>${title}</title><body style="background: #${color}">`, { headers })
})
const parent = openWindow('Parent', '102030', { width: 700, height: 500 })
parent.webContents.once('did-finish-load', () => {
  openWindow('Dialog', '405060', { width: 300, height: 200, parent })
  const unasked = { y: 0, width: 200, height: 100, comesUnasked: true }
  openWindow('News', '708090', { ...unasked, x: 0, alwaysOnTop: true })
  const offer = openWindow('Offer', '90a0b0', { ...unasked, x: 300 })
  offer.webContents.once('did-finish-load', openBlankWindow)
})

function openBlankWindow() {
  // It must not lie over the others, or they are seen no more.
  const place = { x: 900, y: 700, width: 200, height: 100 }
  const options = { ...place, title: 'Drawn', backgroundColor: '#a0b0c0' }
  parent.webContents.setWindowOpenHandler(() => ({ action: 'allow', overrideBrowserWindowOptions: options }))
  parent.webContents.evaluate(`{
    const { document } = open('', 'drawn', 'popup')
    document.title = 'Drawn'
    document.body.style.background = '#a0b0c0'
  }`)
}

function openWindow(title: string, color: string, options: BrowserWindowOptions): BrowserWindow {
  const window = new BrowserWindow({ ...options, title, backgroundColor: `#${color}` })
  window.loadURL(`test-app://page/?${new URLSearchParams({ title, color })}`)
  return window
}
