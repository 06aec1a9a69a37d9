/** There will be no windows. `reason` is what Chromium says, and empty where none is installed. */
export class ChromiumFailure extends Error {
  readonly reason: string

  constructor(reason = '', options?: ErrorOptions) {
    const message = reason
      ? `Chromium does not start: ${reason}`
      : 'There is no Chromium, Chrome or Edge on this computer.'
    super(message, options)
    this.reason = reason
  }
}

/** Nothing can be written where the application keeps its data. */
export class FolderFailure extends Error {
  readonly folder: string

  constructor(folder: string, options: ErrorOptions) {
    super(`Nothing can be written in ${folder}.`, options)
    this.folder = folder
  }
}
