/*
 * Turns the application's SVG sheet into separate images that a native menu can show. The sheet is
 * read and cut at the first request, and later ones are lookups in the resulting map.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { app } from '@brondal/shell/index.ts'

let icons: Map<string, string> | undefined

/** An icon of our own sheet as an image address, or undefined when the sheet does not have it. */
export function menuIcon(id: string): string | undefined {
  // A sheet that could not be read leaves an empty map, which also counts as done: no second
  // attempt, and one warning.
  icons ??= cutOutIcons(readSheet())
  return icons.get(id)
}

function readSheet(): string {
  try {
    return readFileSync(path.join(app.getResourcesPath(), 'icons/sprite.svg'), 'utf8')
  } catch (error) {
    console.warn('[context-menu] menus have no icons:', error)
    return ''
  }
}

function cutOutIcons(sheet: string): Map<string, string> {
  const drawings = sheet.matchAll(/<svg\b[^>]*?\sid="([^"]+)"[^>]*>(.*?)<\/svg>/gis)
  return new Map(drawings.map(([, id = '', drawing = '']) => [id, toImage(drawing)]))
}

function toImage(drawing: string): string {
  const image = `<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16" viewBox="0 0 16 16">${drawing}</svg>`
  return `data:image/svg+xml;base64,${Buffer.from(image).toString('base64')}`
}
