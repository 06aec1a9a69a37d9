import { pageParts } from './page-script.ts'

/** The first thing that a window shows, while its real first page is still on its way. */
export async function startPage(title: string, backgroundColor: string): Promise<string> {
  const { createEarlyLetters, holdEarlyText } = await pageParts()
  const escaped = title.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  return `<!doctype html>
<meta charset="utf-8">
<title>${escaped}</title>
<link rel="icon" href="data:,">
<body style="background: ${backgroundColor}">
<script>(${holdEarlyText})(${createEarlyLetters})</script>`
}

/** The end of the start page. */
export const leadOn = (address: string) => `<script>location.replace(${JSON.stringify(address)})</script>`
