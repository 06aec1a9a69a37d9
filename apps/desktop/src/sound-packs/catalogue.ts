import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { PackCatalogDownloadRequest, PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { ImportedSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { downloadFile, unpackArchive } from '../catalogue/contract.ts'
import { keptPicture } from '../pictures/kept.ts'
import { copyImage, installPack } from './install.ts'
import { listImported } from './installed.ts'
import { packsFolder } from './pack-files.ts'

/** An older copy of the same entry plays until the new one is there, and keeps its id. */
export function downloadPack(
  { catalogId, downloadUrl, imageUrl, name = catalogId }: PackCatalogDownloadRequest,
  progress: (fraction: number) => void,
): Promise<ImportedSoundPack> {
  const image = imageUrl ? imagePath(imageUrl) : undefined
  return installPack({ name, catalogId, image }, async (source) => {
    const archive = await downloadFile(downloadUrl, { folder: join(source, '..'), progress })
    await unpackArchive(archive, source)
    await rm(archive, { force: true })
  })
}

/** Gives packs that were downloaded earlier the pictures of their entries. */
export async function backfillMissingPackImages(entries: readonly PackCatalogEntry[]): Promise<void> {
  const lacking = (await listImported()).filter(({ catalogId, imageFile }) => catalogId && !imageFile)
  for (const { id, catalogId } of lacking) {
    const imageUrl = entries.find((entry) => entry.catalogId === catalogId)?.imageUrl
    if (!imageUrl) continue
    const folder = join(packsFolder(), id)
    await copyImage(await imagePath(imageUrl), folder).catch((error) =>
      console.warn('[soundpack] image backfill failed for', catalogId, error),
    )
  }
}

/** A pack is worth having without its picture, too. */
const imagePath = async (url: string) => (await keptPicture(url).catch(() => undefined))?.path
