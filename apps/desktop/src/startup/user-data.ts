import { resolveInstalledUserDataDir, resolvePortableUserDataDir } from '../legacy-installs/data-folder.ts'

type UserDataPlaces = {
  env: NodeJS.ProcessEnv
  isPackaged: boolean
  /** Where the system keeps the data of this user's applications. */
  appData: string
}

/**
 * The folder for all that the application keeps. Each has an instance of its own. One of a former name moves there, so
 * this comes before anybody uses it.
 */
export function userDataFolder({ env, isPackaged, appData }: UserDataPlaces): string {
  const { PORTABLE_EXECUTABLE_DIR: portable = '', BRD_USER_DATA_DIR: chosen = '' } = env
  if (chosen.trim() && !isPackaged) return chosen
  return portable.trim() ? resolvePortableUserDataDir(portable.trim()) : resolveInstalledUserDataDir(appData)
}
