import { existsSync } from 'node:fs'
import { basename, join } from 'node:path'
import { app } from '@brondal/shell/index.ts'
import { Failure } from '../i18n/failure.ts'

/** A sound of one of the packs that come with the application. */
export function findSoundFile(packId: string, file: string): string {
  // Names, not ways to other folders
  const path = join(app.getResourcesPath(), 'soundpacks', basename(packId), basename(file))
  if (!existsSync(path)) throw new Failure('sounds.fileMissing')
  return path
}
