import { memo, type ReactNode, useState } from 'react'
import { flagOfEmoji } from '../../flags/country-flags.ts'
import { Picture } from '../../pictures/Picture.tsx'
import { ForeignImage } from '../ForeignImage.tsx'
import { renderMarkdownAsBbcode } from './markdown-to-bbcode.ts'
import { type ChatPiece, parseBbcode, type TextStyle } from './parse-bbcode.ts'
import './chat-markup.css'

type ChatBbcodeTextProps = {
  text: string
  /** BBCode is drawn as what it means. */
  enabled?: boolean
  /** So is Markdown, and BBCode with it. */
  markdown?: boolean
  detectUrls?: boolean
  /** Text emoticons become emoji. */
  emoticons?: boolean
}

/** A text that somebody else wrote. Links to web pages and to clients are left to the view around it. */
export const ChatBbcodeText = memo(function ChatBbcodeText({
  text,
  enabled,
  markdown,
  detectUrls,
  emoticons,
}: ChatBbcodeTextProps) {
  const source = markdown ? renderMarkdownAsBbcode(text) : text
  const pieces = parseBbcode(source, { bbcode: enabled || markdown, detectUrls, emoticons })
  return <span className="chat-bbcode">{pieces.map(drawPiece)}</span>
})

function drawPiece(piece: ChatPiece, index: number): ReactNode {
  switch (piece.kind) {
    case 'text':
      return (
        <StyledText key={index} style={piece.style}>
          {piece.text}
        </StyledText>
      )
    case 'flag':
      return <Flag key={index} emoji={piece.text} />
    case 'link':
      return (
        <a key={index} href={piece.href} target="_blank" rel="noreferrer">
          {piece.label.map(drawPiece)}
        </a>
      )
    case 'client':
      return (
        // biome-ignore lint/a11y/useSemanticElements: an anchor would lead the page to an address that it cannot open.
        <span key={index} className="chat-client-link" data-client-href={piece.href} role="link" tabIndex={0}>
          {piece.label.map(drawPiece)}
        </span>
      )
    case 'image':
      return <ForeignImage key={index} src={piece.src} />
    case 'break':
      return <br key={index} />
    case 'rule':
      return <hr key={index} className="chat-bbcode-hr" />
  }
}

function StyledText({
  style: { elements, color, fontSize },
  children,
}: {
  style: TextStyle
  children: string
}) {
  const text = elements.reduce<ReactNode>((content, Element) => <Element>{content}</Element>, children)
  return color || fontSize ? <span style={{ color, fontSize }}>{text}</span> : text
}

/** Flags that do not come with the application stand in the system's own letters when their image does not load. */
function Flag({ emoji }: { emoji: string }) {
  const [isMissing, setMissing] = useState(false)
  if (isMissing) return emoji
  const { code, url } = flagOfEmoji(emoji)
  const look = {
    title: code,
    width: 18,
    height: 12,
    draggable: false,
    onError: () => setMissing(true),
  }
  return url.startsWith('https:') ? (
    <Picture className="chat-bbcode-flag" address={url} alt={code} longest={18} {...look} />
  ) : (
    <img className="chat-bbcode-flag" src={url} alt={code} {...look} />
  )
}
