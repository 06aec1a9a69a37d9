import type { ReactNode } from 'react'
import { t } from '../i18n/language.ts'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { copyText } from '../text-input/copy-text.ts'
import { showCopyFallback } from '../text-input/tab-prompt.ts'

// What the details of a server, a channel and a person are made of.

type Tone = 'success' | 'warn' | 'error' | 'muted'

/** What people want to know first stays in view, whatever else there is. */
export function Details({ context, children }: { context: ReactNode; children: ReactNode }) {
  return (
    <article className="details">
      <dl className="details-context">{context}</dl>
      <div className="details-body">{children}</div>
    </article>
  )
}

export function ContextItem({
  caption,
  tone,
  children: text,
}: {
  caption: string
  tone?: Tone
  children: string
}) {
  return (
    <div>
      <dt>{caption}</dt>
      <dd className={tone} title={text}>
        {text}
      </dd>
    </div>
  )
}

/** Who or what it is: a round picture, the name, and what else belongs to it. */
export function DetailsHead({
  picture,
  name,
  isRecording,
  role,
  roleClass = 'muted',
  badges,
  children: buttons,
}: {
  picture: ReactNode
  name: string
  isRecording?: boolean
  role: string
  roleClass?: string
  badges?: ReactNode
  children?: ReactNode
}) {
  return (
    <header className="details-head">
      <div className="details-picture">{picture}</div>
      <div className="details-name">
        <div>
          <h1 className={isRecording ? 'error selectable' : 'selectable'} title={name}>
            {name}
          </h1>
          {badges}
        </div>
        <p className={roleClass}>{role}</p>
      </div>
      {buttons}
    </header>
  )
}

export function Property({
  icon,
  caption,
  title,
  isWide,
  children,
}: {
  /** Of the sprite, without "client-", or any other picture. */
  icon: ReactNode
  caption: string
  title?: string
  /** A text of any length, below the short ones. */
  isWide?: boolean
  children: ReactNode
}) {
  return (
    <div className={isWide ? 'wide' : undefined}>
      <dt>
        {typeof icon === 'string' ? <SpriteIcon id={`client-${icon}`} /> : icon}
        {caption}
      </dt>
      <dd className="selectable" title={title}>
        {children}
      </dd>
    </div>
  )
}

export function Card({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <section>
      <h2>{caption}</h2>
      {children}
    </section>
  )
}

/** Short words beside each other, or the one that says that there are none. */
export function Chips({
  words,
  none,
  className,
}: {
  words: readonly string[]
  none?: string
  className?: string
}) {
  return (
    <ul className="details-chips">
      {words.map((word, index) => (
        <li key={index} className={className}>
          {word}
        </li>
      ))}
      {words.length === 0 && <li className="muted">{none}</li>}
    </ul>
  )
}

/** A text that people take with them by a click. */
export function CopyButton({ text, title, prompt }: { text: string; title: string; prompt: string }) {
  async function copy() {
    if (await copyText(text)) useClientStore.getState().showToast(t('queryManage.copied'))
    else await showCopyFallback(prompt, text)
  }
  return (
    <button type="button" className="quiet" title={title} onClick={copy}>
      <span>{text}</span>
      <SpriteIcon id="client-copy" size={14} />
    </button>
  )
}
