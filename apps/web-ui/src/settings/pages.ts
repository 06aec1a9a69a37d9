/*
 * Lists the pages of the settings window and picks the one to open. The ids come from the
 * translated titles, so a page can be entered only under a name that has a title, while a title
 * without an entry is merely not listed. Whoever opens the window passes the name asked for and
 * the last one seen through the parser, which gives back a whole entry with its view.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { ComponentType } from 'react'
import { MicrophoneSettings } from '../audio/MicrophoneSettings.tsx'
import { SpeakerSettings } from '../audio/SpeakerSettings.tsx'
import { ChatSettings } from '../chat/ChatSettings.tsx'
import { ForumSettings } from '../forum/ForumSettings.tsx'
import { KeymapSettings } from '../hotkeys/KeymapSettings.tsx'
import { LanguageSettings } from '../i18n/LanguageSettings.tsx'
import { MessagesSettings } from '../message-presets/MessagesSettings.tsx'
import { NotificationSettings } from '../notifications/NotificationSettings.tsx'
import { WhisperSettings } from '../whisper/WhisperSettings.tsx'
import { ApplicationSettings } from './ApplicationSettings.tsx'

/**
 * Spreads over the union of text keys: "settings.page.chat.title" gives "chat", and a key of
 * another shape drops out as never.
 */
type IdOf<Key> = Key extends `settings.page.${infer Id}.title` ? Id : never
/** Every page that has a title: some of them are still to come. */
export type SettingsPageId = IdOf<TextKey>

export type SettingsPage = {
  id: SettingsPageId
  section: 'general' | 'audio'
  icon: string
  /** Is drawn anew each time people come to the page. */
  View: ComponentType
}

/** The pages of the settings window, in the order of its navigation. */
export const SETTINGS_PAGES: readonly SettingsPage[] = [
  { id: 'forum', section: 'general', icon: 'client-client_info_forum_account', View: ForumSettings },
  { id: 'application', section: 'general', icon: 'client-settings', View: ApplicationSettings },
  { id: 'messages', section: 'general', icon: 'client-change_nickname', View: MessagesSettings },
  { id: 'language', section: 'general', icon: 'client-about', View: LanguageSettings },
  { id: 'chat', section: 'general', icon: 'client-change_nickname', View: ChatSettings },
  { id: 'keymap', section: 'general', icon: 'client-hotkeys', View: KeymapSettings },
  { id: 'notifications', section: 'general', icon: 'client-poke', View: NotificationSettings },
  { id: 'microphone', section: 'audio', icon: 'client-input_muted', View: MicrophoneSettings },
  { id: 'speaker', section: 'audio', icon: 'client-output_muted', View: SpeakerSettings },
  { id: 'whisper', section: 'audio', icon: 'client-whisper', View: WhisperSettings },
]

/**
 * Names on the left are still understood when asked for or remembered, and lead to the page on the
 * right.
 */
const FORMER_NAMES: Record<string, SettingsPageId> = { audio: 'microphone', profiles: 'application' }

/** The page that was asked for, else the one that people saw last. */
export function parseSettingsPage(asked: string | null, last: string, pages = SETTINGS_PAGES): SettingsPage {
  // Object.hasOwn keeps a name such as "constructor" from finding something that every object
  // inherits. A missing name becomes "", which no listed page has.
  const find = (name = '') =>
    pages.find(({ id }) => id === (Object.hasOwn(FORMER_NAMES, name) ? FORMER_NAMES[name] : name))
  // With "audio" asked for, the microphone page opens. An unknown name falls through to the last
  // page, and then to "application", so a list of pages handed in must contain that one for the
  // "!" to hold.
  return find(asked?.trim()) ?? find(last) ?? find('application')!
}
