import type { Page } from './page.ts'

type RemoteObject = { objectId: string }
type Property = { name: string; value: RemoteObject }

/** Tells a page the paths of the files that it holds back, so that it can go on with them. */
export async function tellFilePaths(page: Page): Promise<void> {
  const { objectId } = await page.evaluateTo<RemoteObject>('heldFiles.next()')
  const properties = await page.command<{ result: Property[] }>('Runtime.getProperties', {
    objectId,
    ownProperties: true,
  })
  const files = properties.result.filter(({ name }) => /^\d+$/.test(name))
  const paths = await Promise.all(files.map(({ value }) => pathOf(page, value)))
  await page.evaluate(`heldFiles.release(${JSON.stringify(paths)})`)
  page.tell('Runtime.releaseObject', { objectId })
}

async function pathOf(page: Page, { objectId }: RemoteObject): Promise<string> {
  const { path } = await page.command<{ path: string }>('DOM.getFileInfo', { objectId })
  return path
}
