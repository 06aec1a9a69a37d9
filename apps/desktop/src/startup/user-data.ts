import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'

const PORTABLE_DATA_DIR_NAME = 'Brondal2-data'

export type UserDataPlaces = {
  env: NodeJS.ProcessEnv
  isPackaged: boolean
  /** Where the system keeps the data of this user's applications. */
  appData: string
}

/** The folder for all that the application keeps. Each has an instance of its own. */
export function userDataFolder({ env, isPackaged, appData }: UserDataPlaces): string {
  const { PORTABLE_EXECUTABLE_DIR: portable = '', BRD_USER_DATA_DIR: chosen = '' } = env
  if (chosen.trim() && !isPackaged) return chosen
  return portable.trim() ? join(portable.trim(), PORTABLE_DATA_DIR_NAME) : join(appData, PRODUCT.name)
}
