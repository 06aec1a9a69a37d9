import type { SecretStore } from '../settings/secret-store.ts'

/** Hides nothing: for tests alone. */
export const plainStore: SecretStore = {
  isEncryptionAvailable: () => true,
  encryptString: (text) => Buffer.from(text),
  decryptString: (encrypted) => encrypted.toString(),
}
