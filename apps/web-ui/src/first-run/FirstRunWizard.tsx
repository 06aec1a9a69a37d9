import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { audioStarted } from '../audio/startup-preferences.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useForumLoginForm } from '../forum/login-form.ts'
import { WithLinks } from '../forum/WithLinks.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { isPlaceholderNickname, loadLastNickname } from '../identity/nickname.ts'
import { endCapture, startCapture } from '../keyboard/typing.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { AccountFields } from './AccountFields.tsx'
import { AudioFields } from './AudioFields.tsx'
import { createAttempts } from './attempts.ts'
import { useAudioChoice } from './audio-choice.ts'
import './first-run.css'
import { becomeKnownAs } from './known-as.ts'
import { SetupSummary } from './SetupSummary.tsx'
import { markSetupWizardCompleted } from './setup-flags.ts'

const STEPS = ['welcome', 'identity', 'audio', 'finish'] as const

/** Leads new people to a name and to their sound. There is no way around it, but nothing that fails holds them up. */
export function FirstRunWizard({
  initialNickname,
  onCompleted,
}: {
  initialNickname: string
  onCompleted(nickname: string): void
}) {
  const t = useT()
  const [at, setAt] = useState(0)
  const [nickname, setNickname] = useState(
    isPlaceholderNickname(initialNickname) ? loadLastNickname() : initialNickname,
  )
  const login = useForumLoginForm()
  const audio = useAudioChoice()
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const [attempt] = useState(createAttempts)
  const content = useRef<HTMLDivElement>(null)
  const step = STEPS[at]!
  const { refresh } = audio

  // Enter leads through all of it.
  useLayoutEffect(() => {
    // Whoever mistyped their password is still there.
    if (content.current!.contains(document.activeElement)) return
    const nextButton = content.current!.closest('form')!.querySelector<HTMLElement>('[type="submit"]')!
    const field = content.current!.querySelector('input')
    const first = field ?? nextButton
    first.focus()
    field?.select()
  }, [step, isBusy])

  // Whoever types their name a step too early would mute themselves: hotkeys rest as if one was being chosen.
  useLayoutEffect(() => {
    startCapture()
    return endCapture
  }, [])

  // Until the voice engine runs, others list the devices.
  useEffect(() => {
    if (step === 'audio') audioStarted().then(refresh).catch(console.error)
  }, [step, refresh])

  function go(steps: number) {
    setError('')
    setAt(at + steps)
  }

  function logIn() {
    setError('')
    login.logIn().catch((failure) => setError(errorText(failure)))
  }

  async function leaveStep() {
    if (step === 'identity' && isPlaceholderNickname(nickname))
      throw new Error(t('setupWizard.nicknameRequired'))
    if (step === 'identity' && login.isFilled)
      await attempt(`${login.username} ${login.password}`, login.logIn)
    if (step === 'audio') await attempt(audio.choice, audio.apply)
    if (step !== 'finish') return go(1)
    const name = nickname.trim()
    // Else the next start asks once more.
    if (await attempt(name, () => becomeKnownAs(name))) markSetupWizardCompleted()
    onCompleted(name)
  }

  async function confirm() {
    setBusy(true)
    setError('')
    await leaveStep().catch((failure) => setError(errorText(failure)))
    setBusy(false)
    return false
  }

  return (
    <ModalDialog
      title={t('setupWizard.title')}
      width={480}
      canClose={false}
      buttons={
        <>
          <button type="button" disabled={isBusy || at === 0} onClick={() => go(-1)}>
            {t('setupWizard.back')}
          </button>
          <button type="submit" className="primary" disabled={isBusy}>
            {step === 'finish'
              ? t(isBusy ? 'setupWizard.finishing' : 'setupWizard.finish')
              : t('setupWizard.next')}
          </button>
        </>
      }
      onConfirm={confirm}
      onClose={() => {}}
    >
      <div ref={content} className="setup-wizard">
        <ol>
          {STEPS.map((name, index) => (
            <li
              key={name}
              className={index < at ? 'done' : ''}
              aria-current={name === step ? 'step' : undefined}
              aria-label={t(`setupWizard.${name}Title`)}
            />
          ))}
        </ol>
        <h2>{t(`setupWizard.${step}Title`)}</h2>
        <p>{t(BODIES[step])}</p>
        {step === 'identity' && (
          <label className="field">
            {t('setupWizard.nickname')}
            <input
              value={nickname}
              placeholder={t('setupWizard.nicknamePlaceholder')}
              maxLength={30}
              autoComplete="off"
              spellCheck={false}
              onChange={({ target }) => setNickname(target.value)}
            />
          </label>
        )}
        {step === 'identity' && <AccountFields login={login} onLogIn={logIn} />}
        {step === 'audio' && (
          <AudioFields
            audio={audio}
            onRefresh={() => refresh().catch((failure) => setError(errorText(failure)))}
          />
        )}
        {step === 'finish' && <SetupSummary nickname={nickname.trim()} audio={audio} />}
        <ErrorMessage>{error && <WithLinks text={error} />}</ErrorMessage>
      </div>
    </ModalDialog>
  )
}

const BODIES = {
  welcome: 'setupWizard.welcomeBody',
  identity: 'setupWizard.identityBody',
  audio: 'setupWizard.audioBody',
  finish: 'setupWizard.finishBody',
} as const
