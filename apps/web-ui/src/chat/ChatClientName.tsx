import { type ClientChatRef, splitByClientTags } from '@brondal/shared/chat/client-link.ts'
import { Fragment, type MouseEvent } from 'react'
import { menuPoint } from '../menus/menu-point.ts'
import { openChatClientMenu } from './client-links.ts'

/** A client's name that opens the client's menu. The arrow keys lead from one name to the next. */
export function ChatClientName({ client }: { client: ClientChatRef }) {
  function openMenu(event: MouseEvent) {
    event.preventDefault()
    event.stopPropagation()
    openChatClientMenu(client, ...menuPoint(event), 'us')
  }
  return (
    <button
      type="button"
      className="chat-client-link"
      title={client.name}
      tabIndex={-1}
      onClick={openMenu}
      // By keys, Enter has done this already: the menu key is for the line.
      onContextMenu={(event) => event.button === 2 && openMenu(event)}
    >
      {client.name}
    </button>
  )
}

/** A line of the program itself: nothing in it is markup but the clients that it names. */
export function ChatTextWithClientLinks({ text }: { text: string }) {
  return splitByClientTags(text).map((part, index) => (
    <Fragment key={index}>{typeof part === 'string' ? part : <ChatClientName client={part} />}</Fragment>
  ))
}
