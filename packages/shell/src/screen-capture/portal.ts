import { connectToSessionBus } from '../system/session-bus.ts'

export type SourceKind = 'screen' | 'window'

const SCREEN_CAST = 'org.freedesktop.portal.ScreenCast'
const SCREENS = 1
const WINDOWS = 2

/**
 * What people can choose in the dialog of a Wayland desktop, which differs from one to the next. Nothing, where the
 * service is missing that opens it.
 */
export async function kindsOfPortal(): Promise<SourceKind[]> {
  try {
    const bus = await connectToSessionBus()
    try {
      const kinds = await bus.invoke<number>({
        destination: 'org.freedesktop.portal.Desktop',
        path: '/org/freedesktop/portal/desktop',
        interface: 'org.freedesktop.DBus.Properties',
        member: 'Get',
        signature: 'ss',
        body: [SCREEN_CAST, 'AvailableSourceTypes'],
      })
      return [
        ...(kinds & SCREENS ? ['screen' as const] : []),
        ...(kinds & WINDOWS ? ['window' as const] : []),
      ]
    } finally {
      bus.close()
    }
  } catch {
    return []
  }
}
