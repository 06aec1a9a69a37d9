import { createBudget } from '@brondal/shared/budget.ts'
import type { Client } from './client.ts'

const HOLDS_MS = 200
const NOBODY_NEWS_EVERY_MS = 1000
/** A second of speech, while the main thread is busy. */
const MOST_WAITING = 50

type Hall = {
  findWhisperListeners(speaker: Client, targets: Buffer): Promise<ReadonlySet<Client>>
  whisperedToNobody(speaker: Client): void
}
type Question = {
  targets: Buffer
  askedAt: number
  listeners: ReadonlySet<Client> | undefined
  waiting: ((listeners: ReadonlySet<Client>) => void)[]
}

/**
 * Finds who hears a whisper. Only the main thread knows, and that is much to ask for each frame: so an answer holds for
 * a moment, and there is none for somebody who names others with every frame.
 */
export function createWhispers(speaker: Client, hall: Hall) {
  const questions = createBudget(20, 10)
  let question: Question | undefined
  let toldNobodyAt = Number.NEGATIVE_INFINITY

  function ask(asked: Question, now: number): void {
    asked.askedAt = now
    hall.findWhisperListeners(speaker, asked.targets).then(
      (listeners) => {
        asked.listeners = listeners
        for (const tell of asked.waiting.splice(0)) tell(listeners)
        if (listeners.size > 0 || now - toldNobodyAt < NOBODY_NEWS_EVERY_MS) return
        toldNobodyAt = now
        hall.whisperedToNobody(speaker)
      },
      () => {},
    )
  }

  return (targets: Buffer, now: number, tell: (listeners: ReadonlySet<Client>) => void): void => {
    if (!question?.targets.equals(targets)) {
      if (!questions.spend()) return
      question = { targets: Buffer.from(targets), askedAt: 0, listeners: undefined, waiting: [] }
      ask(question, now)
    } else if (question.listeners && now - question.askedAt > HOLDS_MS && questions.spend()) {
      ask(question, now)
    }
    if (question.listeners) tell(question.listeners)
    else if (question.waiting.length < MOST_WAITING) question.waiting.push(tell)
  }
}
