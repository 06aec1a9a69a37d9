import { makeOwnFolder } from '../catalogue/contract.ts'
import { packsFolder } from './pack-files.ts'

/** Makes the folder of a new pack, and answers its id. */
export const uniquePackId = (name: string): Promise<string> =>
  makeOwnFolder(packsFolder(), name, { prefix: 'imported', longest: 40, nameless: 'pack' })
