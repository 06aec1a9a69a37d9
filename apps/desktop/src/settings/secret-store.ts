import { app, safeStorage } from '@brondal/shell/index.ts'

/** The system's store for secrets of the current user. */
export type SecretStore = {
  isEncryptionAvailable(): boolean
  encryptString(text: string): Buffer
  decryptString(encrypted: Buffer): string
}

/** The system may have to ask the user for a password first. */
export async function openSecretStore(): Promise<SecretStore> {
  await safeStorage.ready(app.getName()).catch((error) => console.warn('[secrets]', error))
  if (!safeStorage.isEncryptionAvailable()) {
    console.warn('[secrets] no open secret store: new passwords and logins last until the application ends')
  }
  return safeStorage
}
