import { app, BrowserWindow, protocol } from '../src/index.ts'

// An application as small as can be, which says when its page has been drawn.
app.setPath('userData', process.env.USER_DATA!)
await app.requestSingleInstanceLock()
protocol.handle('bench', ({ url }) => {
  if (url.endsWith('/drawn')) {
    console.log('drawn')
    app.exit(0)
  }
  return new Response(process.env.PAGE, { headers: { 'content-type': 'text/html' } })
})
new BrowserWindow().loadURL('bench://page/')
