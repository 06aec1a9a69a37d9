import { app, BrowserWindow, type BrowserWindowOptions, protocol } from '../index.ts'

// A window, its dialog and one that comes unasked, each with a page of its own colour.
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
  openWindow('News', '708090', { x: 0, y: 0, width: 200, height: 100, comesUnasked: true })
})

function openWindow(title: string, color: string, options: BrowserWindowOptions): BrowserWindow {
  const window = new BrowserWindow({ ...options, title, backgroundColor: `#${color}` })
  window.loadURL(`test-app://page/?${new URLSearchParams({ title, color })}`)
  return window
}
