const PUBLIC_NAME =
  /\.(?!(?:local|localhost|localdomain|internal|intranet|private|lan|home|corp|arpa)\.?$)[a-z][a-z\d-]*\.?$/i

/** Whether the whole internet knows the name: no address in numbers, and none that only a network at home has. */
export const isPublicName = (host: string): boolean => PUBLIC_NAME.test(host)
