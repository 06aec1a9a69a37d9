/*
 * Turns a request for a nickname into a dialog: the registered function returns a promise and
 * keeps its resolver in the state, which opens the dialog. Saving resolves it with the name,
 * cancelling with null.
 */
import { useEffect, useState } from 'react'
import { NicknamePromptDialog } from './NicknamePromptDialog.tsx'
import { registerNicknamePromptHost } from './nickname.ts'

type Question = { initialNickname: string; answer(nickname: string | null): void }

/** Lets a window of its own ask for the nickname that a connect lacks. */
export function NicknamePromptHost() {
  const [question, setQuestion] = useState<Question | null>(null)
  useEffect(() => {
    // The state holds one question. That is enough because promptForConnectNickname waits for an
    // answer before it asks again.
    registerNicknamePromptHost(
      (initialNickname) => new Promise((answer) => setQuestion({ initialNickname, answer })),
    )
    return () => registerNicknamePromptHost(undefined)
  }, [])

  function answer(nickname: string | null) {
    question?.answer(nickname)
    setQuestion(null)
  }

  return (
    <NicknamePromptDialog
      open={question !== null}
      initialNickname={question?.initialNickname}
      onConfirm={async (nickname) => answer(nickname)}
      onCancel={() => answer(null)}
    />
  )
}
