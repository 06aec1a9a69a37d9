import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useState } from 'react'
import { useClientStore } from '../store/client-store.ts'

export type ForumLoginForm = ReturnType<typeof useForumLoginForm>

/** What people type to log in to their account. */
export function useForumLoginForm() {
  const [username, setUsername] = useState('')
  const [password, setPassword] = useState('')
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')

  return {
    username,
    password,
    isBusy,
    error,
    isFilled: username.trim() !== '' && password !== '',
    setUsername,
    setPassword,
    /** Fails with what `error` then says as well. */
    async logIn() {
      setBusy(true)
      setError('')
      try {
        await useClientStore.getState().loginForum(username.trim(), password)
        // Nothing is left to log in with once more.
        setPassword('')
      } catch (failure) {
        setError(errorText(failure))
        throw failure
      } finally {
        setBusy(false)
      }
    },
  }
}
