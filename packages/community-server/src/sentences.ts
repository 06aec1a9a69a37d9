import { interpolate, type TextParams } from '@brondal/shared/i18n/translator.ts'
import { PRODUCT } from '@brondal/shared/product.ts'

const { brand, name } = PRODUCT

const de = {
  'account.badgeForeign': 'Dieses Abzeichen gehört dir nicht.',
  'account.codeUnknown': 'Diesen Code gibt es nicht.',
  'account.codeUsed': 'Das Abzeichen „{badge}“ hast du schon.',
  'account.emailInvalid': 'Das ist keine E-Mail-Adresse.',
  'account.emailTaken': 'Mit dieser E-Mail-Adresse gibt es schon ein Konto.',
  'account.nameInvalid':
    'Ein Benutzername hat 2 bis 30 Zeichen: Buchstaben, Ziffern, Punkt, Binde- und Unterstrich.',
  'account.nameTaken': 'Diesen Benutzernamen hat schon jemand.',
  'account.passwordShort': 'Ein Passwort braucht mindestens 8 Zeichen.',
  'account.passwordLong': 'Ein Passwort hat höchstens 200 Zeichen.',
  'account.tooManyAttempts': 'Zu viele Versuche. Warte etwas.',
  'account.wrongLogin': 'Benutzername oder Passwort ist falsch. Noch kein Konto? Eröffne eins: {url}',
  'news.welcome': `Ein Konto für alle Server: eröffne deins bei my${brand}`,
  'nickname.full': 'Mehr als {max} Server-Nicknames gehen nicht.',
  'nickname.gone': 'Diesen Server-Nickname gibt es nicht mehr.',
  'nickname.hostInvalid': '„{host}“ ist kein Host. Der Port hat ein eigenes Feld.',
  'nickname.invalid':
    'Ein Server-Nickname hat 2 bis 64 Zeichen: Buchstaben ohne Umlaute, Ziffern, Binde- und Unterstrich, und nicht nur Ziffern. „localhost“ ist keiner.',
  'nickname.taken': 'Den Server-Nickname „{nickname}“ hat schon jemand.',
  'page.badges': 'Abzeichen',
  'page.badgesHint': `Löse die Codes in ${name} ein: Einstellungen → my${brand}.`,
  'page.create': 'Konto eröffnen',
  'page.email': 'E-Mail-Adresse (freiwillig)',
  'page.intro': 'Ein Konto für alle Server: Du meldest dich einmal an und bist überall du.',
  'page.opened': `Dein Konto ist eröffnet. Melde dich jetzt in ${name} an: Einstellungen → my${brand}.`,
  'page.password': 'Passwort',
  'page.username': 'Benutzername',
  'request.failed': 'Das hat nicht geklappt. Versuche es später noch einmal.',
  'request.invalid': 'Diese Anfrage ist ungültig.',
  'request.loginNeeded': 'Melde dich neu an.',
  'request.unknown': 'Das gibt es hier nicht.',
  'serverList.full': 'Die Serverliste ist voll.',
}
export type SentenceKey = keyof typeof de

const en: Record<SentenceKey, string> = {
  'account.badgeForeign': 'This badge is not yours.',
  'account.codeUnknown': 'There is no such code.',
  'account.codeUsed': 'You already have the badge “{badge}”.',
  'account.emailInvalid': 'This is no email address.',
  'account.emailTaken': 'There already is an account with this email address.',
  'account.nameInvalid': 'A username has 2 to 30 characters: letters, digits, dot, hyphen and underscore.',
  'account.nameTaken': 'Somebody already has this username.',
  'account.passwordShort': 'A password needs at least 8 characters.',
  'account.passwordLong': 'A password has at most 200 characters.',
  'account.tooManyAttempts': 'Too many attempts. Wait a little.',
  'account.wrongLogin': 'The username or password is wrong. No account yet? Open one: {url}',
  'news.welcome': `One account for every server: open yours at my${brand}`,
  'nickname.full': 'You cannot have more than {max} server nicknames.',
  'nickname.gone': 'This server nickname no longer exists.',
  'nickname.hostInvalid': '“{host}” is no host. The port has a field of its own.',
  'nickname.invalid':
    'A server nickname has 2 to 64 characters: the letters a to z, digits, hyphen and underscore, and not only digits. “localhost” is none.',
  'nickname.taken': 'Somebody already has the server nickname “{nickname}”.',
  'page.badges': 'Badges',
  'page.badgesHint': `Redeem the codes in ${name}: Settings → my${brand}.`,
  'page.create': 'Open account',
  'page.email': 'Email address (optional)',
  'page.intro': 'One account for every server: log in once, and be yourself everywhere.',
  'page.opened': `Your account is open. Now log in within ${name}: Settings → my${brand}.`,
  'page.password': 'Password',
  'page.username': 'Username',
  'request.failed': 'That did not work. Try again later.',
  'request.invalid': 'This request is invalid.',
  'request.loginNeeded': 'Log in again.',
  'request.unknown': 'There is no such thing here.',
  'serverList.full': 'The server list is full.',
}

const LANGUAGES = { de, en }
export type Language = keyof typeof LANGUAGES
export type Say = (key: SentenceKey, params?: TextParams) => string

export const sentencesIn =
  (language: Language): Say =>
  (key, params) =>
    interpolate(LANGUAGES[language][key], params)

/** The first language that somebody reads and that we write. */
export function languageOf(acceptLanguage = ''): Language {
  const [known] = /\b(?:de|en)\b/i.exec(acceptLanguage) ?? []
  return known?.toLowerCase() === 'de' ? 'de' : 'en'
}
