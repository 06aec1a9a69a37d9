import { PRODUCT } from '../../../product.ts'
import type { forum as german } from '../de/forum.ts'

export const forum: Record<keyof typeof german, string> = {
  'forum.badgesHint':
    'Click a badge to wear it or to take it off. If all slots are full, take one off first.',
  'forum.badgesNotSynced': '{reason} Until then, the badges stay as they are.',
  'forum.badgesRefused': 'The badge service reports an error ({status})',
  'forum.badgesSlow': 'The badge service answers too slowly',
  'forum.badgesUnreadable': 'The badge service sent an invalid answer ({status})',
  'forum.clockWrong':
    'The forum identity has expired for the server, but not for this computer: one of their clocks is wrong. Check date and time.',
  'forum.expiredNotRenewed':
    'The forum identity has expired and could not be renewed. Please log in to the forum again.',
  'forum.expiredWhileAway': `The forum identity has expired, and my${PRODUCT.brand} cannot be reached at the moment. It renews itself later; until then, you can choose a ${PRODUCT.brand} identity.`,
  'forum.goingOnAs': '{reason} — connecting with the Brondal identity',
  'forum.loginFailed': 'The forum login failed{status}.',
  'forum.loginNeeded': 'Badges need a forum login',
  'forum.missing':
    'The forum session is missing or invalid. Please log in to the forum again, or choose a Brondal identity.',
  'forum.notRenewed': 'The forum identity could not be renewed.',
  'forum.otherLogin': 'Meanwhile somebody has logged in or out.',
  'forum.serviceFailed': `my${PRODUCT.brand} is out of order ({status}). Try again later.`,
  'forum.sessionExpired': 'The forum session has expired. Please log in to the forum again.',
  'forum.signatureNotRenewed':
    'The forum signature is invalid and could not be renewed. Please log in to the forum again.',
  'forum.signatureWrong': 'The forum signature is invalid. Please log in to the forum again.',
  'forum.slow': `my${PRODUCT.brand} does not answer. Try again later.`,
  'forum.wrongCredentials': 'The username or password is wrong.',
  'forum.wrongProof':
    'The forum signature is invalid (it does not fit the Brondal public key). Please log in again; the key of the website may differ from that of the server.',
}
