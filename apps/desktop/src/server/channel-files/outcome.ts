import type { FileTransferProgress } from '@brondal/shared/channel-files/records.ts'
import { reasonBeside } from '@brondal/shared/errors/error-text.ts'
import { t } from '../../i18n/app-locale.ts'
import { keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const WORDS = {
  download: {
    sound: 'file.download.finished',
    done: 'channelFiles.downloaded',
    allDone: 'channelFiles.downloadedMultiple',
    failed: 'channelFiles.downloadFailed',
  },
  upload: {
    sound: 'file.upload.finished',
    done: 'channelFiles.uploaded',
    allDone: 'channelFiles.uploadedMultiple',
    failed: 'channelFiles.uploadFailed',
  },
} as const

type Outcome = { moving: number; done: string[]; failed: { name: string; reason: string }[] }

const outcomesOf = keptForTab(() => {
  const begin = (): Outcome => ({ moving: 0, done: [], failed: [] })
  return { download: begin(), upload: begin() }
})

/** Tells people what has become of their files: once for all that move or wait at the same time. */
export function createOutcome(session: Session, direction: FileTransferProgress['direction'], name: string) {
  const outcome = outcomesOf(session)[direction]
  outcome.moving += 1

  function end() {
    outcome.moving -= 1
    if (outcome.moving > 0) return
    const { done, failed } = outcome
    Object.assign(outcome, { done: [], failed: [] })
    tell(session, direction, { done, failed })
  }

  return {
    done() {
      outcome.done.push(name)
      end()
    },
    failed(error: unknown) {
      outcome.failed.push({ name, reason: reasonBeside(name, error) })
      end()
    },
    /** People have left the server, and know why it did not arrive. */
    givenUp: end,
  }
}

function tell(
  { service }: Session,
  direction: keyof typeof WORDS,
  { done, failed }: Pick<Outcome, 'done' | 'failed'>,
): void {
  const words = WORDS[direction]
  for (const [reason, files] of Map.groupBy(failed, ({ reason }) => reason)) {
    const name = files.length === 1 ? files[0]!.name : t('channelFiles.several', { count: files.length })
    service.pushEvent(t(words.failed, { name, error: reason }), 'error')
  }
  const [name, ...others] = done
  if (name === undefined) return
  service.emitSound(words.sound)
  const line = others.length > 0 ? t(words.allDone, { count: done.length }) : t(words.done, { name })
  service.pushEvent(line, 'info')
}
