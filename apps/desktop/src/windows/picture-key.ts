import { randomBytes } from 'node:crypto'

/** Part of the address under which pages show a picture from the web: no stylesheet of strangers can make one up. */
export const PICTURE_KEY = randomBytes(16).toString('base64url')
