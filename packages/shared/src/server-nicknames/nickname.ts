/** Whether people mean a server nickname by it. Anything else is an address. */
export function looksLikeNickname(text: string): boolean {
  const name = text.trim()
  return /^[A-Za-z0-9_-]{2,64}$/.test(name) && !/^\d+$/.test(name) && name.toLowerCase() !== 'localhost'
}
