import { type FormEvent, useEffect, useRef, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore } from '../store/client-store.ts'
import './connect.css'
import { NicknamePromptDialog } from '../identity/NicknamePromptDialog.tsx'
import type { ConnectFields } from './form-request.ts'
import { MoreConnectFields } from './MoreConnectFields.tsx'
import { useConnectForm } from './use-connect-form.ts'

const NICKNAME_PROMPT_HEIGHT = 240

/** Fills its window, which takes the height that the form needs. */
export function ConnectForm({ onClose }: { onClose(): void }) {
  const t = useT()
  const connectionState = useClientStore((state) => state.connectionState)
  const form = useConnectForm(onClose)
  const [isMoreShown, setMoreShown] = useState(false)
  const element = useFittingWindow(form.isNameless ? NICKNAME_PROMPT_HEIGHT : 0)
  const address = useRef<HTMLInputElement>(null)
  const password = useRef<HTMLInputElement>(null)
  useEscape(onClose)
  const isConnecting = connectionState === 'connecting'
  const isConnected = connectionState === 'connected'

  // What people type before the fields are filled waits for the focus.
  const isFilled = form.profiles.activeId !== ''
  useEffect(() => {
    if (isFilled) address.current?.select()
  }, [isFilled])
  // Where people will correct what they typed or chose.
  useEffect(() => {
    if (form.error && form.isAccountGone) setMoreShown(true)
    if (form.error) (form.error.isAboutPassword ? password : address).current?.select()
  }, [form.error])

  const field = (name: keyof ConnectFields) => ({
    value: form.fields[name],
    spellCheck: false,
    autoComplete: 'off',
    onChange: (event: { target: { value: string } }) => form.change({ [name]: event.target.value }),
  })

  function submit(event: FormEvent) {
    event.preventDefault()
    if (!isConnecting) form.connect(false)
  }

  return (
    <>
      <form className="connect-form" ref={element} aria-busy={form.isBusy} onSubmit={submit}>
        <div className="connect-fields">
          <label className="field">
            {t('connect.address')}
            <input ref={address} placeholder={t('connect.addressPlaceholder')} {...field('address')} />
          </label>
          <label className="field">
            {t('connect.nickname')}
            <input maxLength={30} {...field('nickname')} />
          </label>
          <label className="field">
            {t('connect.serverPassword')}
            <input ref={password} type="password" {...field('password')} />
          </label>
          {isMoreShown && <MoreConnectFields form={form} field={field} />}
        </div>
        <ErrorMessage>{form.error?.text}</ErrorMessage>
        <footer className="connect-buttons">
          <button
            type="button"
            className="quiet"
            aria-expanded={isMoreShown}
            onClick={() => setMoreShown(!isMoreShown)}
          >
            {isMoreShown ? '▴' : '▾'} {t(isMoreShown ? 'connect.less' : 'connect.more')}
          </button>
          <button type="button" onClick={onClose}>
            {t('connect.cancel')}
          </button>
          <button
            type="button"
            disabled={!isConnected}
            title={t(isConnected ? 'connect.newTabTitle' : 'connect.newTabDisabledTitle')}
            onClick={() => form.connect(true)}
          >
            {t('connect.newTab')}
          </button>
          <button type="submit" className="primary" disabled={isConnecting}>
            {t(isConnecting ? 'status.connecting' : 'connect.submit')}
          </button>
        </footer>
      </form>
      <NicknamePromptDialog
        open={form.isNameless}
        initialNickname={form.fields.nickname}
        onConfirm={form.confirmNickname}
        onCancel={form.cancelNickname}
      />
    </>
  )
}

/** Asks for the height of the element whenever that has changed. */
function useFittingWindow(minimum: number) {
  const element = useRef<HTMLFormElement>(null)
  const fitted = useRef(0)
  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      const height = Math.max(minimum, Math.ceil(element.current?.getBoundingClientRect().height ?? 0))
      if (height === 0 || height === fitted.current) return
      fitted.current = height
      brondalInvoke('app.resizeWindow', { height }).catch(() => {})
    })
    return () => cancelAnimationFrame(frame)
  })
  return element
}
