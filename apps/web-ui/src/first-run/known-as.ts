import { brondalInvoke } from '../bridge/brondal.ts'
import { isPlaceholderNickname, saveLastNickname } from '../identity/nickname.ts'
import { useClientStore } from '../store/client-store.ts'

/** From now on people have this name wherever the program has made one up for them. */
export async function becomeKnownAs(nickname: string): Promise<void> {
  saveLastNickname(nickname)
  nameBookmarks(nickname).catch(console.error)
  const { id } = await brondalInvoke('identities.getActive')
  await brondalInvoke('identities.rename', { id, name: nickname })
}

/** Those that came with the program would ask for a nickname once more. */
async function nameBookmarks(nickname: string): Promise<void> {
  const { bookmarks, saveBookmark } = useClientStore.getState()
  for (const { id, label, address, nickname: name } of bookmarks)
    if (isPlaceholderNickname(name)) await saveBookmark({ id, label, address, nickname })
}
