import type { Message, MessageBus } from 'dbus-native'
import { passActivationToken } from '../chromium/running.ts'
import { commandLine } from '../command-line.ts'
import type { NotificationEnd, SystemNotification } from '../page-messages.ts'
import { shellTexts } from '../texts.ts'
import { toBusMarkup, toBusText } from './bus-text.ts'
import { isOnlyWayland } from './display.ts'
import { connectToSessionBus } from './session-bus.ts'

type Desktop = { bus: MessageBus; readsMarkup: boolean }
type Shown = { name: string; end(how: NotificationEnd): void }

const DESKTOP = {
  destination: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
}
/** As long as the desktop shows others. */
const USUAL_TIME = -1

const shown = new Map<number, Shown>()
let desktop: Promise<Desktop> | undefined
/** One after the other: each may take the place of the one before it. */
let latest: Promise<unknown> = Promise.resolve()
/** What people click may bring a window to the front. */
let mayComeForward: Promise<void> = Promise.resolve()

/**
 * Has the desktop show it in the name of the application, and answers how it ended, which may take as long as people
 * like. Windows and macOS do that only for installed applications.
 */
export function showNotification(
  notification: SystemNotification,
  application: string,
): Promise<NotificationEnd> {
  const ended = Promise.withResolvers<NotificationEnd>()
  if (process.platform !== 'linux' || commandLine.hasSwitch('headless')) ended.resolve('impossible')
  else {
    latest = latest
      .then(() => show(notification, application, ended.resolve))
      // Those of Chromium would take the keyboard there, in the middle of the screen.
      .catch(() => ended.resolve(isOnlyWayland() ? 'closed' : 'impossible'))
  }
  return ended.promise
}

/** Whether a desktop is there that shows them. */
export const canShowNotifications = () =>
  findDesktop().then(
    () => true,
    () => false,
  )

async function show(
  { title, text, name, image }: SystemNotification,
  application: string,
  end: Shown['end'],
): Promise<void> {
  const { bus, readsMarkup } = await findDesktop()
  const [replaced = 0] = [...shown].find(([, { name: its }]) => name && its === name) ?? []
  const body = readsMarkup ? toBusMarkup(text) : toBusText(text)
  // Only what has this action can be clicked.
  const actions = ['default', shellTexts().open]
  const hints = image ? [['image-data', imageData(image)]] : []
  const values = [application, replaced, '', toBusText(title), body, actions, hints, USUAL_TIME]
  await new Promise<void>((resolve, reject) => {
    // No promise of the bus: it settles after the news that may follow at once.
    bus.invoke({ ...DESKTOP, member: 'Notify', signature: 'susssasa{sv}i', body: values }, (error, id) => {
      if (error) return reject(error)
      shown.get(id)?.end('closed')
      shown.set(id, { name, end })
      resolve()
    })
  })
}

function findDesktop(): Promise<Desktop> {
  desktop ??= connect().catch((error) => {
    // There may be one for the next.
    desktop = undefined
    throw error
  })
  return desktop
}

async function connect(): Promise<Desktop> {
  const bus = await connectToSessionBus()
  bus.connection.on('message', (message) => hear(bus, message))
  bus.connection.on('close', forgetDesktop)
  try {
    await bus.addMatch(`type='signal',interface='${DESKTOP.interface}'`)
    const abilities = await bus.invoke<string[]>({ ...DESKTOP, member: 'GetCapabilities' })
    return { bus, readsMarkup: abilities.includes('body-markup') }
  } catch (error) {
    bus.close()
    throw error
  }
}

function hear(bus: MessageBus, { interface: from, member, body = [] }: Message): void {
  const id = Number(body[0])
  if (from !== DESKTOP.interface || !shown.has(id)) return
  if (member === 'NotificationClosed') end(id, 'closed')
  // It comes right before the click.
  if (member === 'ActivationToken' && isOnlyWayland()) mayComeForward = passActivationToken(String(body[1]))
  if (member !== 'ActionInvoked') return
  const clicked = shown.get(id)
  shown.delete(id)
  mayComeForward.then(() => clicked?.end('clicked'))
  // Some desktops leave it there.
  bus.invoke({ ...DESKTOP, member: 'CloseNotification', signature: 'u', body: [id] })
}

function end(id: number, how: NotificationEnd): void {
  shown.get(id)?.end(how)
  shown.delete(id)
}

function forgetDesktop(): void {
  desktop = undefined
  for (const id of shown.keys()) end(id, 'closed')
}

function imageData({ width, height, rgba }: NonNullable<SystemNotification['image']>) {
  const channels = 4
  return ['(iiibiiay)', [width, height, width * channels, true, 8, channels, rgba]]
}
