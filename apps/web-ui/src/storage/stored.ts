import { brondalSend, isBrondalAvailable } from '../bridge/brondal.ts'

/** What the storage refused, and what it held instead. It counts until the window closes or another one stores anew. */
const refused = new Map<string, { held: string | null; text: string }>()

/** null without a text, and without a storage. */
export function readStored(key: string): string | null {
  const held = readHeld(key)
  const unkept = refused.get(key)
  return unkept?.held === held ? unkept.text : held
}

/** Answers whether the text outlives the window. */
export function writeStored(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text)
    tellProgram(key, text)
    refused.delete(key)
    return true
  } catch {
    refused.set(key, { held: readHeld(key), text })
    return false
  }
}

export function removeStored(key: string): void {
  refused.delete(key)
  try {
    localStorage.removeItem(key)
    tellProgram(key, null)
  } catch {}
}

export function storedKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

/** Chromium only writes it down later, and may be killed before. */
function tellProgram(key: string, text: string | null): void {
  if (isBrondalAvailable()) brondalSend('app.stored', { key, text })
}

function readHeld(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}
