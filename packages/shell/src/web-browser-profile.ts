import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { COLOR_SCHEMES } from './chromium/preferences.ts'

type Bookmark = { name: string; url: string }
type BookmarkEntry = Bookmark & { type: 'url' }
type BookmarkFile = { roots?: { bookmark_bar?: { children?: BookmarkEntry[] } } }

const REFUSED = 2
/** What web pages may not even ask for. They may fill the screen, and write to the clipboard. */
const REFUSED_PERMISSIONS = [
  'ar',
  'bluetooth_guard',
  'bluetooth_scanning',
  'camera_pan_tilt_zoom',
  'clipboard',
  'geolocation',
  'hid_guard',
  'idle_detection',
  'local_fonts',
  'local_network',
  'local_network_access',
  'loopback_network',
  'media_stream_camera',
  'media_stream_mic',
  'midi_sysex',
  'notifications',
  'sensors',
  'serial_guard',
  'usb_guard',
  'vr',
  'window_placement',
]

/** Has to happen while no Chromium uses the folder. The bookmark takes the place of the one before. */
export async function prepareBrowserProfile(
  profile: string,
  bookmark: Bookmark,
  colorScheme: keyof typeof COLOR_SCHEMES,
): Promise<void> {
  const folder = path.join(profile, 'Default')
  await mkdir(folder, { recursive: true, mode: 0o700 })
  await change(path.join(folder, 'Preferences'), (known) => ({
    ...known,
    bookmark_bar: { ...known.bookmark_bar, show_on_all_tabs: true, show_tab_groups: false },
    browser: { ...known.browser, theme: { color_scheme2: COLOR_SCHEMES[colorScheme] } },
    credentials_enable_service: false,
    profile: {
      ...known.profile,
      default_content_setting_values: Object.fromEntries(REFUSED_PERMISSIONS.map((name) => [name, REFUSED])),
    },
  }))
  await change(path.join(folder, 'Bookmarks'), (known) => withBookmark(known, bookmark))
}

type Json = Record<string, object | undefined>

/** Whatever else Chromium keeps there stays. */
async function change(file: string, changed: (known: Json) => object): Promise<void> {
  const known = await readFile(file, 'utf8')
    .then(JSON.parse)
    .catch(() => ({}))
  await writeFile(`${file}.new`, JSON.stringify(changed(known)), { mode: 0o600 })
  await rename(`${file}.new`, file)
}

/** Whatever people have kept there themselves stays. */
function withBookmark(file: BookmarkFile, bookmark: Bookmark): object {
  const folder = (name: string) => ({ type: 'folder', name, children: [] })
  const roots = { other: folder('Other'), synced: folder('Mobile'), ...file.roots }
  const bar = { ...folder('Bookmarks'), ...file.roots?.bookmark_bar }
  const others = bar.children.filter(({ url = '' }: Partial<BookmarkEntry>) => !isHandOver(url))
  const children = [{ type: 'url', ...bookmark }, ...others]
  // Without a checksum, Chromium numbers the bookmarks itself.
  return { version: 1, roots: { ...roots, bookmark_bar: { ...bar, children } } }
}

const isHandOver = (url: string) => /^https:\/\/[\da-f-]{36}\.invalid\/$/.test(url)
