import { useEffect, useLayoutEffect, useState } from 'react'
import { NicknamePromptDialog } from '../identity/NicknamePromptDialog.tsx'
import {
  isPlaceholderNickname,
  loadLastNickname,
  persistChosenNickname,
  registerNicknamePromptHost,
} from '../identity/nickname.ts'
import { holdPresses } from '../keyboard/hold-presses.ts'
import { createAttempts } from './attempts.ts'
import type { FirstRunWizard } from './FirstRunWizard.tsx'
import { askAtStart, startAnswer } from './start-question.ts'

type Question = {
  initialNickname: string
  /** For new people, who see it once: no other start has to load it. */
  Wizard?: typeof FirstRunWizard
  /** People cannot leave without a nickname. */
  isRequired?: boolean
}

/** Asks people who they are: at the start if they are new, and later when they connect without a nickname. */
export function SetupOrchestrator() {
  const [question, setQuestion] = useState<(Question & { answer(nickname: string | null): void }) | null>(
    null,
  )
  /** Whether the start asks them anything. */
  const [isClear, setClear] = useState(false)
  const [attempt] = useState(createAttempts)

  // People answer as soon as they see the question.
  useLayoutEffect(() => (isClear ? undefined : holdPresses()), [isClear])
  useEffect(() => {
    function ask(asked: Question) {
      setClear(true)
      return new Promise<string | null>((answer) => setQuestion({ ...asked, answer }))
    }

    askAtStart(async ({ isWizard, initialNickname }) => {
      const Wizard = isWizard ? (await import('./FirstRunWizard.tsx')).FirstRunWizard : undefined
      return ask({ initialNickname, isRequired: true, Wizard })
    }).then(() => setClear(true))
    registerNicknamePromptHost(async (asked) => {
      // A bookmark may have no name yet while people have.
      const initialNickname = isPlaceholderNickname(asked) ? loadLastNickname() : asked
      return (await startAnswer()) ?? ask({ initialNickname })
    })
    return () => registerNicknamePromptHost(undefined)
  }, [])
  // A question that is replaced, or that goes with the window, is cancelled.
  useEffect(() => () => question?.answer(null), [question])

  function answer(nickname: string | null) {
    question?.answer(nickname)
    setQuestion(null)
  }

  if (question?.Wizard)
    return <question.Wizard initialNickname={question.initialNickname} onCompleted={answer} />
  return (
    <NicknamePromptDialog
      open={question !== null}
      initialNickname={question?.initialNickname}
      required={question?.isRequired}
      onConfirm={async (nickname) => {
        if (question?.isRequired) await attempt(nickname, () => persistChosenNickname(nickname))
        answer(nickname)
      }}
      onCancel={() => answer(null)}
    />
  )
}
