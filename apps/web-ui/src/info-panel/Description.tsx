import { parseClientChatRef } from '@brondal/shared/chat/client-link.ts'
import type { KeyboardEvent, MouseEvent } from 'react'
import { openChatClientMenu } from '../chat/client-links.ts'
import { ChatBbcodeText } from '../chat/markup/ChatBbcodeText.tsx'
import { menuPoint } from '../menus/menu-point.ts'

/** What somebody wrote about a channel. The people whom it names have their menu here, too. */
export function Description({ text }: { text: string }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears of the links in it.
    <div
      className="details-description"
      onClick={openClientLink}
      onContextMenu={openClientLink}
      onKeyDown={(event) => event.key === 'Enter' && openClientLink(event)}
    >
      <ChatBbcodeText text={text} enabled detectUrls />
    </div>
  )
}

function openClientLink(event: MouseEvent | KeyboardEvent) {
  const link = (event.target as Element).closest<HTMLElement>('[data-client-href]')
  const client = link && parseClientChatRef(link.dataset.clientHref!)
  if (!client) return
  event.preventDefault()
  const { clientX = 0, clientY = 0 } = event as Partial<MouseEvent>
  openChatClientMenu(client, ...menuPoint({ clientX, clientY, currentTarget: link }))
}
