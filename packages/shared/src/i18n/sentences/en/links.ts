export const links = {
  'links.openInSystemBrowser': 'System browser',
}
