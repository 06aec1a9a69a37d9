import { createEarlyLetters } from '@brondal/shell/page/early-letters.ts'

/** What people type after a click or a shortcut, before the field for it is there. */
export const { addLetters, forgetLetters, heldLetters, holdLetters, holdNextLetters, takeLetters } =
  createEarlyLetters()
