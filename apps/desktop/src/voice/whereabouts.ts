import type { EventLogLevel } from '@brondal/shared/event-log/records.ts'
import { t } from '../i18n/app-locale.ts'
import { keptForTab } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import type { DeviceControls } from './controller/restarts.ts'
import type { Speaking } from './speaking.ts'

/** A sound server that starts anew is back by then. */
const SETTLED_AFTER_CHECKS = 3
/** Until then a microphone may only be slow. */
const MICROPHONE_OPENS_WITHIN_MS = 3000
const REPEAT_AFTER_MS = 60_000

type Devices = ReturnType<DeviceControls['devicesInUse']>
type Told = { devices: Devices | null; atMs: number }

/** One line tells people where their voice is, whenever that has changed. They read it where they speak. */
export function createWhereabouts({ controller, service }: Speaking & { controller: DeviceControls }) {
  const toldOn = keptForTab((): Told => ({ devices: null, atMs: -Infinity }))
  let lastSeen = ''
  let checks = 0

  function tell(session: Session, line: string, devices: Devices, level: EventLogLevel): void {
    Object.assign(toldOn(session), { devices, atMs: Date.now() } satisfies Told)
    session.service.pushEvent(line, level)
  }

  function checkMicrophone(reason: string): void {
    if (!controller.isSendEnabled() || controller.isCaptureLive()) return
    console.warn('[voice] native send toggle failed:', reason)
    const session = service.servedSession()
    if (!session || Date.now() - toldOn(session).atMs < REPEAT_AFTER_MS) return
    const devices = controller.devicesInUse()
    tell(session, t(devices.output ? 'voice.microphoneMissing' : 'voice.devicesMissing'), devices, 'warn')
  }

  return {
    checkWhereabouts(session: Session): void {
      const devices = controller.devicesInUse()
      const seen = `${devices.input?.id} ${devices.output?.id}`
      checks = seen === lastSeen ? checks + 1 : 1
      lastSeen = seen
      if (checks < SETTLED_AFTER_CHECKS) return
      const told = toldOn(session)
      const line = describeMove(told.devices, devices)
      if (line) tell(session, line, devices, devices.input && devices.output ? 'info' : 'warn')
      told.devices = devices
    },

    microphoneFailed: (reason: string) =>
      void setTimeout(checkMicrophone, MICROPHONE_OPENS_WITHIN_MS, reason).unref(),
  }
}

/** Whoever comes to listen misses no microphone. */
function describeMove(last: Devices | null, { input, output }: Devices): string {
  const isNewInput = last !== null && last.input?.id !== input?.id
  const isNewOutput = last ? last.output?.id !== output?.id : !output
  if (!isNewInput && !isNewOutput) return ''
  if (!input && !output) return t('voice.devicesMissing')
  const lines = [
    isNewInput && (input ? t('voice.microphoneIs', { device: input.name }) : t('voice.microphoneMissing')),
    isNewOutput && (output ? t('voice.speakersAre', { device: output.name }) : t('voice.speakersMissing')),
  ]
  return lines.filter(Boolean).join(' ')
}
