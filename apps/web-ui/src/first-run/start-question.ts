import { brondalInvoke } from '../bridge/brondal.ts'
import { isPlaceholderNickname } from '../identity/nickname.ts'
import {
  hasPriorClientUse,
  isSetupWizardCompleted,
  markNicknamePromptShownThisSession,
  markSetupWizardCompleted,
  markSetupWizardOpened,
  wasNicknamePromptShownThisSession,
  wasSetupWizardOpened,
} from './setup-flags.ts'

/** The wizard, or only the question for a nickname. */
type StartQuestion = { isWizard: boolean; initialNickname: string }

const ASKED_AFTER_MS = 400

let answer: Promise<string | null> | null = null

/**
 * The nickname that people give at the start, once they do. Null when nothing is asked. Whatever connects waits for it,
 * or they would have two questions at once.
 */
export const startAnswer = (): Promise<string | null> | null => answer

/**
 * Nobody should reach a server by a name that the program has made up, so the start asks those who have no other.
 * Settles when they have answered, or when there is nothing to ask.
 */
export function askAtStart(ask: (question: StartQuestion) => Promise<string | null>): Promise<unknown> {
  // Read at once: the start of the sound is about to store devices.
  const hasEarlierUse = hasPriorClientUse()
  answer = findQuestion(hasEarlierUse)
    .then((question) => question && ask(question))
    .catch(() => null)
    .finally(() => {
      answer = null
    })
  return answer
}

async function findQuestion(hasEarlierUse: boolean): Promise<StartQuestion | null> {
  const { name } = await brondalInvoke('identities.getActive')
  const isNameless = isPlaceholderNickname(name)
  const isWizard = wasSetupWizardOpened() || (!isSetupWizardCompleted() && isNameless && !hasEarlierUse)
  if (isWizard) markSetupWizardOpened()
  else markSetupWizardCompleted()

  if (!isWizard && (!isNameless || wasNicknamePromptShownThisSession())) return null
  markNicknamePromptShownThisSession()
  await new Promise((resolve) => setTimeout(resolve, ASKED_AFTER_MS))
  return { isWizard, initialNickname: name }
}
