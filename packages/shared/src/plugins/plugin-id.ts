/** Windows opens a device, not a folder, under these names, whatever extension follows. */
const WINDOWS_DEVICE_NAME = /^(?:con|prn|aux|nul|(?:com|lpt)\d)(?:\..*)?$/i

/** The id also names the plugin's folder, so it has to be a folder name on every system. */
export function isValidPluginId(id: unknown): id is string {
  return (
    typeof id === 'string' &&
    /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/.test(id) &&
    !id.endsWith('.') &&
    !WINDOWS_DEVICE_NAME.test(id)
  )
}
