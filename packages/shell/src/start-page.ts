import type { Look } from './chromium/window-start.ts'
import { pageParts } from './page-script.ts'

/** The first thing that a window shows, while its real first page is still on its way. */
export async function startPage({ title, backgroundColor }: Look, goesOn: string): Promise<string> {
  const { holdEarlyText } = await pageParts()
  const escaped = title.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  return `<!doctype html>
<meta charset="utf-8">
<title>${escaped}</title>
<link rel="icon" href="data:,">
<body style="background: ${backgroundColor}">
<script>
  (${holdEarlyText})()
  location.replace(${JSON.stringify(goesOn)})
</script>`
}
