import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { type CSSProperties, type MouseEvent, useLayoutEffect, useRef } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ChatBbcodeText } from '../chat/markup/ChatBbcodeText.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { showCopyTextContextMenu } from '../menus/small-menus.ts'
import { copyText } from '../text-input/copy-text.ts'
import { formatPokeTime, pokeAvatarTone, pokeInitials } from './look.ts'
import './pokes.css'

/** Who pokes, why and where, newest first. */
export function PokeListBody({ pokes }: { pokes: readonly PokeReceived[] }) {
  const t = useT()
  const list = useRef<HTMLOListElement>(null)
  const [newest] = pokes
  useLayoutEffect(() => {
    if (newest) list.current!.scrollTop = 0
  }, [newest])

  return (
    <>
      <ServerName name={newest?.serverName} />
      <ol ref={list} className="pokes selectable" onContextMenu={showMenu}>
        {pokes.map(({ id, invokerName, timestamp, message, serverName }) => (
          <li key={id}>
            <span
              className="poke-avatar"
              style={{ '--tone': pokeAvatarTone(invokerName) } as CSSProperties}
              aria-hidden="true"
            >
              {pokeInitials(invokerName)}
            </span>
            <p>
              {/* Without a message, nothing follows the colon. */}
              <bdi>{invokerName}</bdi> {t('poke.pokesYou').replace(/:$/, message && ':')}
            </p>
            <time>{formatPokeTime(timestamp)}</time>
            {message && (
              <div>
                <ChatBbcodeText text={message} enabled detectUrls />
              </div>
            )}
            {serverName !== newest?.serverName && <small className="muted">{serverName}</small>}
          </li>
        ))}
      </ol>
    </>
  )
}

/** Leads to the main window. */
function ServerName({ name }: { name?: string }) {
  return (
    <button
      type="button"
      className="quiet poke-server"
      onClick={() => brondalInvoke('app.showMainWindow').catch(() => {})}
    >
      {name || 'Server'}
    </button>
  )
}

async function showMenu(event: MouseEvent<HTMLElement>) {
  event.preventDefault()
  const { clientX, clientY, currentTarget: list } = event
  const selected = String(getSelection())
  const chosen = await showCopyTextContextMenu(clientX, clientY, { hasSelection: selected.trim() !== '' })
  if (chosen === 'chat.copy') (await copyText(selected)) || document.execCommand('copy')
  if (chosen === 'chat.selectAll') getSelection()?.selectAllChildren(list)
}
