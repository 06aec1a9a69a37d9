import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'

/** Where a server that people start by itself keeps everything, unless they name another folder. */
export const ownFolder = (server: 'voice server' | 'community server') =>
  join(
    getPath('appData', () => PRODUCT.name),
    `${PRODUCT.name} ${server}`,
  )
