import { openClientLink } from '../chat/client-links.ts'
import { ChatBbcodeText } from '../chat/markup/ChatBbcodeText.tsx'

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
