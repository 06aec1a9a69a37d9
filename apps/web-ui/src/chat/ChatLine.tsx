import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { memo } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { ChatClientName, ChatTextWithClientLinks } from './ChatClientName.tsx'
import { ChatImagePreviews } from './ChatImagePreviews.tsx'
import type { ChatFormat } from './format.ts'
import { ChatBbcodeText } from './markup/ChatBbcodeText.tsx'
import { formatColloquialTimestamp, formatExactTime, formatTimestamp } from './timestamps.ts'

type ChatLineProps = {
  line: ChatMessage
  format: ChatFormat
  /** The time from which the age of the line is counted. */
  now: number
}

/** One line of a conversation. It is only drawn again when something about it changes. */
export const ChatLine = memo(function ChatLine({ line, format, now }: ChatLineProps) {
  const { id, timestamp, system, level, author, authorClid = null, authorUid = '', text, isUnsent } = line
  const { markdown, bbcode, detectUrl, showEmoticons, relativeTimes, isHighlighted } = format
  // Its time is written in words: another language draws it again.
  const t = useT()
  // Markup can make a few letters tall. With all lines marked, scrolling would cost five times as much.
  const isTall = text.length > 200 || /\[(size|img)/i.test(text) || text.split(/[\n[]/).length > 4
  const marks = [system && 'system', system && level, isHighlighted(line) && 'highlighted'].filter(Boolean)
  return (
    <div className={['chat-line', ...marks].join(' ')} data-chat-message-id={id}>
      <time title={formatExactTime(timestamp)} data-writer={isTall && !system ? author : undefined}>
        {`<${relativeTimes ? formatColloquialTimestamp(timestamp, now) : formatTimestamp(timestamp, now)}> `}
      </time>
      {system ? (
        <bdi>
          <ChatTextWithClientLinks text={text} />
        </bdi>
      ) : (
        <>
          <ChatClientName client={{ clid: authorClid, uid: authorUid, name: author }} />
          {': '}
          <ChatBbcodeText
            text={text}
            enabled={bbcode}
            markdown={markdown}
            detectUrls={detectUrl}
            emoticons={showEmoticons}
          />
          {isUnsent && <em className="muted"> {t('chat.unsent')}</em>}
          <ChatImagePreviews text={text} isMarkupDrawn={bbcode || markdown} />
        </>
      )}
    </div>
  )
})
