export const links = {
  /** A browser's bar has room for some 15 letters. */
  'links.openInSystemBrowser': 'Systembrowser',
}
