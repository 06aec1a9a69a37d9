import { expect, test } from 'vitest'
import { userDataFolder } from './user-data.ts'

const portable = { PORTABLE_EXECUTABLE_DIR: ' /stick ' }
const chosen = { BRD_USER_DATA_DIR: 'try out' }

test.each([
  { env: {}, isPackaged: true, folder: '/home/ada/.config/Brondal 2' },
  { env: { PORTABLE_EXECUTABLE_DIR: ' ' }, isPackaged: true, folder: '/home/ada/.config/Brondal 2' },
  { env: portable, isPackaged: true, folder: '/stick/Brondal2-data' },
  { env: { ...portable, ...chosen }, isPackaged: true, folder: '/stick/Brondal2-data' },
  { env: { ...portable, ...chosen }, isPackaged: false, folder: 'try out' },
  { env: chosen, isPackaged: true, folder: '/home/ada/.config/Brondal 2' },
])('with $env, packaged: $isPackaged, everything is kept in $folder', ({ env, isPackaged, folder }) => {
  expect(userDataFolder({ env, isPackaged, appData: '/home/ada/.config' })).toBe(folder)
})
