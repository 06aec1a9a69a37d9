import { commandBrowser } from './chromium/running.ts'

/** Of the Chromium that draws the windows, such as "143.0.7499.40". */
export async function getEngineVersion(): Promise<string | undefined> {
  const { product } = await commandBrowser<{ product: string }>('Browser.getVersion', {})
  return product.split('/')[1]
}
