import type { EventLogLevel } from '@brondal/shared/event-log/records.ts'
import { keptBeside } from '../application/kept.ts'
import { t } from '../i18n/app-locale.ts'
import { keptForTab } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import { isCaptureLive } from './controller/lifecycle.ts'
import { devicesInUse } from './controller/restarts.ts'
import { isSendEnabled } from './controller/sending.ts'
import { servedSession } from './served-tab.ts'
import type { Voice } from './voice.ts'

// One line tells people where their voice is, whenever that has changed. They read it where they speak.

/** A sound server that starts anew is back by then. */
const SETTLED_AFTER_CHECKS = 3
/** Until then a microphone may only be slow. */
const MICROPHONE_OPENS_WITHIN_MS = 3000
const REPEAT_AFTER_MS = 60_000

type Devices = ReturnType<typeof devicesInUse>
type Told = { devices: Devices | null; atMs: number }

const toldOn = keptForTab((): Told => ({ devices: null, atMs: -Infinity }))
const seenBy = keptBeside((_: Voice) => ({ last: '', checks: 0 }))

/** To be called every second while the devices serve that tab. */
export function checkWhereabouts(voice: Voice, session: Session): void {
  const devices = devicesInUse(voice.controller)
  const ids = `${devices.input?.id} ${devices.output?.id}`
  const seen = seenBy(voice)
  seen.checks = ids === seen.last ? seen.checks + 1 : 1
  seen.last = ids
  if (seen.checks < SETTLED_AFTER_CHECKS) return
  const told = toldOn(session)
  const line = describeMove(told.devices, devices)
  if (line) tell(session, line, devices, devices.input && devices.output ? 'info' : 'warn')
  told.devices = devices
}

/** It may still open by itself. */
export const microphoneFailed = (voice: Voice, reason: string) =>
  void setTimeout(checkMicrophone, MICROPHONE_OPENS_WITHIN_MS, voice, reason).unref()

function checkMicrophone(voice: Voice, reason: string): void {
  const { controller } = voice
  if (!isSendEnabled(controller) || isCaptureLive(controller)) return
  console.warn('[voice] native send toggle failed:', reason)
  const session = servedSession(voice)
  if (!session || performance.now() - toldOn(session).atMs < REPEAT_AFTER_MS) return
  const devices = devicesInUse(controller)
  tell(session, t(devices.output ? 'voice.microphoneMissing' : 'voice.devicesMissing'), devices, 'warn')
}

function tell(session: Session, line: string, devices: Devices, level: EventLogLevel): void {
  Object.assign(toldOn(session), { devices, atMs: performance.now() } satisfies Told)
  session.service.pushEvent(line, level)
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
