import type { PageBridge } from '../page-messages.ts'

export default function publishBridge({ contextBridge, ipcRenderer, webUtils, args }: PageBridge) {
  contextBridge.exposeInMainWorld('bridge', { ...ipcRenderer, getPathForFile: webUtils.getPathForFile, args })
}
