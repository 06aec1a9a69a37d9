import { interpolate, type TextParams } from '@brondal/shared/i18n/translator.ts'
import { PRODUCT } from '@brondal/shared/product.ts'

const { brand, name } = PRODUCT

const de = {
  'account.badgeForeign': 'Dieses Abzeichen gehört dir nicht.',
  'account.codeUnknown': 'Diesen Code gibt es nicht.',
  'account.codeUsed': 'Das Abzeichen „{badge}“ hast du schon.',
  'account.emailInvalid': 'Das ist keine E-Mail-Adresse.',
  'account.emailTaken': 'Mit dieser E-Mail-Adresse gibt es schon ein Konto.',
  'account.nameAlike':
    'Jemand hat schon einen Namen, der genauso aussieht. Wähle einen, mit dem euch niemand verwechselt.',
  'account.nameInvalid':
    'Ein Benutzername hat 2 bis 30 Zeichen: Buchstaben, Ziffern, Punkt, Binde- und Unterstrich.',
  'account.nameTaken': 'Diesen Benutzernamen hat schon jemand.',
  'account.passwordShort': 'Ein Passwort braucht mindestens 8 Zeichen.',
  'account.passwordLong': 'Ein Passwort hat höchstens 200 Zeichen.',
  'account.tooManyAttempts': 'Zu viele Versuche. Warte etwas.',
  'account.tooManyNew':
    'Von hier aus sind schon viele Konten eröffnet worden. Versuche es in zehn Minuten noch einmal.',
  'account.wrongLogin': 'Benutzername oder Passwort ist falsch. Noch kein Konto? Eröffne eins: {url}',
  'invite.nothingHappens': `Passiert nach dem Klick nichts? Dann fehlt hier ${name}. Wer dich einlädt, hat es.`,
  'invite.open': `In ${name} öffnen`,
  'invite.title': 'Einladung zu {server}',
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
  'privacy.account':
    'Von einem Konto bleiben dein Benutzername, deine E-Mail-Adresse, wenn du eine angibst, deine Abzeichen und deine Server-Nicknames. Dein Passwort kennt niemand: Es bleibt nur so viel, dass wir es wiedererkennen, und ebenso die Geräte und Netze, von denen aus du dich anmeldest.',
  'privacy.end': 'Willst du wissen, was von dir da ist, oder es löschen lassen, schreib an {support}.',
  'privacy.logs': `Wenn ${name} eine Meldung sendet, sind aus Logs und Absturzdaten Namen, Adressen, Geräte und Passwörter entfernt. Sprachstatistiken bleiben. Was du hier von Hand anhängst, kommt so an, wie es ist.`,
  'privacy.reports':
    'Von einer Meldung bleibt, was du schreibst, deine E-Mail-Adresse und die angehängten Dateien. Das lesen nur die Betreiber dieses Servers. Sie suchen damit den Fehler, fragen vielleicht bei dir nach und löschen es, wenn er behoben ist.',
  'privacy.title': 'Was gespeichert wird',
  'report.allTooLarge': 'Das ist zu viel auf einmal. Lass Dateien weg.',
  'report.bug': 'Problem melden',
  'report.bugIntro': 'Sag uns, was nicht stimmt. Mit den Logs finden wir den Fehler meistens.',
  'report.bugThanks': 'Danke, deine Meldung ist angekommen.',
  'report.description': 'Beschreibung',
  'report.email': 'E-Mail-Adresse für Rückfragen',
  'report.emailOptional': 'E-Mail-Adresse für Rückfragen (freiwillig)',
  'report.feature': 'Funktion wünschen',
  'report.featureIntro': 'Was fehlt dir? Titel und Beschreibung bitte auf Englisch.',
  'report.featureThanks': 'Danke, dein Wunsch ist angekommen.',
  'report.files': 'Logs und Absturzdaten',
  'report.filesHint': `Bis zu drei Dateien. Die neuesten Logs stehen im Log-Ordner: Extras → Client Protokoll. Sie nennen Server und Menschen. Lies sie vorher durch, oder sende die Meldung aus ${name}: Dort sind sie geschwärzt.`,
  'report.filesMissing': 'Ohne Logs finden wir den Fehler nicht. Hänge mindestens eine Datei an.',
  'report.full': 'Hier ist kein Platz mehr für Meldungen. Versuche es in ein paar Tagen noch einmal.',
  'report.name': 'Name (freiwillig)',
  'report.notKept': 'Dieser Server nimmt keine Meldungen an.',
  'report.pageTooOld': 'Diese Seite war zu lange offen. Sende sie jetzt noch einmal.',
  'report.problem': 'Was ist passiert?',
  'report.problemMissing': 'Beschreibe kurz, was passiert ist.',
  'report.send': 'Senden',
  'report.title': 'Titel',
  'report.tooLarge': 'Das ist zu viel: Es gehen höchstens {files} Dateien mit je {size} MB.',
  'report.tooMany': 'Von dir kam heute schon viel. Versuche es morgen noch einmal.',
  'report.wishMissing': 'Gib einen Titel und eine Beschreibung ein.',
  'request.failed': 'Das hat nicht geklappt. Versuche es später noch einmal.',
  'request.invalid': 'Diese Anfrage ist ungültig.',
  'request.loginNeeded': 'Melde dich neu an.',
  'request.tooManyAtOnce': 'Von hier wird gerade schon viel geladen. Versuche es gleich noch einmal.',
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
  'account.nameAlike':
    'Somebody has a name that looks just like this one. Choose one by which nobody mistakes you for them.',
  'account.nameInvalid': 'A username has 2 to 30 characters: letters, digits, dot, hyphen and underscore.',
  'account.nameTaken': 'Somebody already has this username.',
  'account.passwordShort': 'A password needs at least 8 characters.',
  'account.passwordLong': 'A password has at most 200 characters.',
  'account.tooManyAttempts': 'Too many attempts. Wait a little.',
  'account.tooManyNew': 'Many accounts have been opened from here already. Try again in ten minutes.',
  'account.wrongLogin': 'The username or password is wrong. No account yet? Open one: {url}',
  'invite.nothingHappens': `Nothing happens after the click? Then ${name} is missing here. Whoever invites you has it.`,
  'invite.open': `Open in ${name}`,
  'invite.title': 'Invitation to {server}',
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
  'privacy.account':
    'Of an account, we keep your username, your email address if you give one, your badges and your server nicknames. Nobody knows your password: we only keep enough to recognise it, and likewise the devices and networks from which you log in.',
  'privacy.end': 'To learn what we have of you, or to have it deleted, write to {support}.',
  'privacy.logs': `When ${name} sends a report, names, addresses, devices and passwords are removed from logs and crash data. Voice statistics stay. What you attach here by hand arrives as it is.`,
  'privacy.reports':
    'Of a report, we keep what you write, your email address and the attached files. Only the people who run this server read them. They use them to find the fault, may ask you about it, and delete them when it is settled.',
  'privacy.title': 'What is kept',
  'report.allTooLarge': 'This is too much at once. Leave out some files.',
  'report.bug': 'Report a problem',
  'report.bugIntro': 'Tell us what is wrong. With the logs, we mostly find the fault.',
  'report.bugThanks': 'Thanks, your report is here.',
  'report.description': 'Description',
  'report.email': 'Email address for questions',
  'report.emailOptional': 'Email address for questions (optional)',
  'report.feature': 'Request a feature',
  'report.featureIntro': 'What do you miss? Please write title and description in English.',
  'report.featureThanks': 'Thanks, your request is here.',
  'report.files': 'Logs and crash data',
  'report.filesHint': `Up to three files. The newest logs are in the log folder: Extras → Client log. They name servers and people. Read them first, or send the report from within ${name}, which redacts them.`,
  'report.filesMissing': 'Without logs we cannot find the fault. Attach at least one file.',
  'report.full': 'There is no room left for reports. Try again in a few days.',
  'report.name': 'Name (optional)',
  'report.notKept': 'This server takes no reports.',
  'report.pageTooOld': 'This page was open for too long. Send it once more now.',
  'report.problem': 'What happened?',
  'report.problemMissing': 'Describe briefly what happened.',
  'report.send': 'Send',
  'report.title': 'Title',
  'report.tooLarge': 'This is too much: at most {files} files of {size} MB each.',
  'report.tooMany': 'Much has come from you today. Try again tomorrow.',
  'report.wishMissing': 'Enter a title and a description.',
  'request.failed': 'That did not work. Try again later.',
  'request.invalid': 'This request is invalid.',
  'request.loginNeeded': 'Log in again.',
  'request.tooManyAtOnce': 'Much is being loaded from here already. Try again in a moment.',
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
