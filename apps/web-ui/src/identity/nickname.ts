import { PRODUCT } from '@brondal/shared/product.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'

/** For those who never chose a nickname. */
export const FALLBACK_NICKNAME = `Another ${PRODUCT.brand} user`

/** Names that identities and bookmarks got by themselves, in this version and earlier ones. */
const PLACEHOLDERS = new Set(
  [
    FALLBACK_NICKNAME,
    `${PRODUCT.brand} User`,
    'Another Quorvelle user',
    'Quorv User',
    'Standard Identität',
    'Standart Identität',
    'Standard Identity',
    'Standart Identity',
    'Стандартная идентичность',
    'Прадвызначаная ідэнтычнасць',
    'هویت استاندارد',
    'Neue Identität',
    'New identity',
    'Новая идентичность',
    'Новая ідэнтычнасць',
    'هویت جدید',
    'Importierte Identität',
    'Imported identity',
  ].map((name) => name.toLowerCase()),
)

/** An imported identity is called after its file. */
const IMPORTED = /^import .+\.ini$/

/** Whether nobody chose this name. */
export function isPlaceholderNickname(name: string): boolean {
  const text = name.trim().toLowerCase()
  return text === '' || PLACEHOLDERS.has(text) || IMPORTED.test(text)
}

export const loadLastNickname = (): string => readSetting('brondal.client.lastNickname').trim()

/** What people have called themselves already. Empty for whoever never has. */
export const knownName = (identityName: string): string =>
  [identityName.trim(), loadLastNickname()].find((name) => !isPlaceholderNickname(name)) ?? ''

export function saveLastNickname(nickname: string): void {
  if (!isPlaceholderNickname(nickname)) writeSetting('brondal.client.lastNickname', nickname.trim())
}

/** Keeps a nickname that people typed. An identity that still has a placeholder for a name takes it over. */
export async function persistChosenNickname(nickname: string, identityId = ''): Promise<void> {
  const name = nickname.trim()
  if (isPlaceholderNickname(name)) throw new Error('Nickname required')
  saveLastNickname(name)
  // A forum account signs in with the active identity.
  const isStored = identityId.trim() !== '' && !identityId.trim().startsWith('forum-')
  const id = isStored ? identityId.trim() : (await brondalInvoke('identities.getActive')).id
  const identity = (await brondalInvoke('identities.list')).find((stored) => stored.id === id)
  if (identity && isPlaceholderNickname(identity.name)) await brondalInvoke('identities.rename', { id, name })
}

type NicknamePrompt = (initialNickname: string) => Promise<string | null>
let promptHost: NicknamePrompt | undefined

/** The view that can ask for a nickname. It takes itself out when it goes. */
export function registerNicknamePromptHost(host: NicknamePrompt | undefined): void {
  promptHost = host
}

let lastAnswer: Promise<unknown> = Promise.resolve()

/** Asks once the question before has its answer: null when people cancel, or when this window cannot ask. */
export function promptForConnectNickname(initialNickname: string): Promise<string | null> {
  const answer = lastAnswer.then(() => promptHost?.(initialNickname) ?? null)
  lastAnswer = answer.catch(() => {})
  return answer
}

/** Asks for a nickname and keeps it, as far as that works. */
export async function chooseNickname(initialNickname: string, identityId?: string): Promise<string | null> {
  const chosen = await promptForConnectNickname(initialNickname)
  if (chosen !== null) await persistChosenNickname(chosen, identityId).catch(() => {})
  return chosen?.trim() ?? null
}
