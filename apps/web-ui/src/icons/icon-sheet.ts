import sheet from '../../../../resources/icons/sprite.svg?raw'

/** Puts the icons into a page. A blank window that another page draws into needs them, too. */
export function addIconSheet(page: Document): void {
  const holder = page.createElement('div')
  holder.hidden = true
  holder.innerHTML = sheet
  page.body.append(holder)
}
