import type { community as german } from '../de/community.ts'

export const community: Record<keyof typeof german, string> = {
  'community.certificateDate':
    'The certificate of {host} has expired or is not valid yet. Check date and time of this computer.',
  'community.notEncrypted':
    'Passwords and keys leave this computer only encrypted, which {host} does not offer.',
  'community.tooLong': 'The answer is too long.',
  'community.unreachable': '{host} cannot be reached. Check your internet connection.',
}
