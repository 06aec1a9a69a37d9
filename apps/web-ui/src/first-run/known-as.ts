import { brondalInvoke } from '../bridge/brondal.ts'
import { saveLastNickname } from '../identity/nickname.ts'

/** From now on people have this name wherever they choose no other. */
export async function becomeKnownAs(nickname: string): Promise<void> {
  saveLastNickname(nickname)
  const { id } = await brondalInvoke('identities.getActive')
  await brondalInvoke('identities.rename', { id, name: nickname })
}
