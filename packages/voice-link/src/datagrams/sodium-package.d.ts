declare module 'sodium-native' {
  const sodium: {
    /** Both buffers may begin at the same place. The sealed one is 16 bytes longer. */
    crypto_aead_chacha20poly1305_ietf_encrypt(
      sealed: Uint8Array,
      plain: Uint8Array,
      head: Uint8Array,
      none: null,
      nonce: Uint8Array,
      key: Uint8Array,
    ): number
    /** Throws when somebody else has sealed it. */
    crypto_aead_chacha20poly1305_ietf_decrypt(
      plain: Uint8Array,
      none: null,
      sealed: Uint8Array,
      head: Uint8Array,
      nonce: Uint8Array,
      key: Uint8Array,
    ): number
  }
  export default sodium
}
