import { PRODUCT } from '../../../product.ts'

/** The account, its signed identity and its badges. */
export const forum = {
  'forum.badgesHint':
    'Ein Klick auf ein Abzeichen legt es an oder ab. Sind alle Slots belegt, lege zuerst eins ab.',
  'forum.badgesNotSynced': '{reason} Bis dahin bleiben die Abzeichen, wie sie sind.',
  'forum.badgesRefused': 'Abzeichen-API-Fehler ({status})',
  'forum.badgesSlow': 'Abzeichen-API antwortet zu langsam',
  'forum.badgesUnreadable': 'Abzeichen-API: ungültige Antwort ({status})',
  'forum.clockWrong':
    'Für den Server ist die Forum-Identität abgelaufen, für diesen Computer nicht: Eine der beiden Uhren geht falsch. Prüfe Datum und Uhrzeit.',
  'forum.expiredNotRenewed':
    'Forum-Identität abgelaufen und Erneuerung fehlgeschlagen. Bitte erneut im Forum einloggen.',
  'forum.expiredWhileAway': `Die Forum-Identität ist abgelaufen, und my${PRODUCT.brand} ist gerade nicht erreichbar. Später erneuert sie sich von selbst; bis dahin kannst du eine ${PRODUCT.brand}-Identität wählen.`,
  'forum.goingOnAs': '{reason} — verbinde mit Brondal-Identität',
  'forum.loginFailed': 'Forum-Anmeldung fehlgeschlagen{status}.',
  'forum.loginNeeded': 'Forum-Login erforderlich für Abzeichen',
  'forum.missing':
    'Forum-Sitzung fehlt oder ist ungültig. Bitte erneut im Forum einloggen oder eine Brondal-Identität wählen.',
  'forum.notRenewed': 'Forum-Identität konnte nicht erneuert werden.',
  'forum.otherLogin': 'Inzwischen hat sich jemand an- oder abgemeldet.',
  'forum.serviceFailed': `my${PRODUCT.brand} hat gerade eine Störung ({status}). Versuche es später noch einmal.`,
  'forum.sessionExpired': 'Forum-Sitzung abgelaufen. Bitte erneut im Forum einloggen.',
  'forum.signatureNotRenewed':
    'Forum-Signatur ungültig und Erneuerung fehlgeschlagen. Bitte erneut im Forum einloggen.',
  'forum.signatureWrong': 'Forum-Signatur ungültig. Bitte erneut im Forum einloggen.',
  'forum.slow': `my${PRODUCT.brand} antwortet nicht. Versuche es später noch einmal.`,
  'forum.wrongCredentials': 'Benutzername oder Passwort ist falsch.',
  'forum.wrongProof':
    'Forum-Signatur ungültig (Proof passt nicht zum Brondal-Public-Key). Bitte erneut einloggen; ggf. stimmt der Signing-Key auf der Website nicht mit dem Server überein.',
}
