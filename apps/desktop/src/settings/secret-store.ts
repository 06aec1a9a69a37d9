/** The system's store for secrets of the current user. It must be ready before the first one is read. */
export type SecretStore = {
  isEncryptionAvailable(): boolean
  encryptString(text: string): Buffer
  decryptString(encrypted: Buffer): string
}
