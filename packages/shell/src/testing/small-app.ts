import { app, BrowserWindow, protocol } from '../index.ts'

// The whole life of an application, for tests that end it in one way or another.
app.setPath('userData', process.env.USER_DATA!)
app.on('second-instance', ({ argv }) => console.log('second start', argv.slice(2).join(' ')))
if (await app.requestSingleInstanceLock()) {
  protocol.handle('small-app', () => new Response('<title>Small</title>'))
  await new BrowserWindow().loadURL('small-app://page/')
  console.log('open')
} else {
  console.log('not alone')
  app.exit(0)
}
