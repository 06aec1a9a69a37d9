import { useEffect, useState } from 'react'
import { isPlaceholderNickname, loadLastNickname, registerNicknamePromptHost } from '../identity/nickname.ts'
import { NicknamePromptDialog } from './NicknamePromptDialog.tsx'

type Prompt = { initialNickname: string; answer(nickname: string | null): void }

/** Asks for a nickname when the store connects and none was chosen yet. */
export function NicknamePromptHost() {
  const [prompt, setPrompt] = useState<Prompt | null>(null)

  useEffect(() => {
    registerNicknamePromptHost((asked) => {
      // A bookmark may have no name yet while people have.
      const initialNickname = isPlaceholderNickname(asked) ? loadLastNickname() : asked
      return new Promise((answer) => setPrompt({ initialNickname, answer }))
    })
    return () => registerNicknamePromptHost(undefined)
  }, [])
  // A prompt that is replaced, or that goes with the window, is cancelled.
  useEffect(() => () => prompt?.answer(null), [prompt])

  function answer(nickname: string | null) {
    prompt?.answer(nickname)
    setPrompt(null)
  }

  return (
    <NicknamePromptDialog
      open={prompt !== null}
      initialNickname={prompt?.initialNickname}
      onConfirm={async (nickname) => answer(nickname)}
      onCancel={() => answer(null)}
    />
  )
}
