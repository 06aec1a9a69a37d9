/** What the product and its maker are called, and where they are found. */
export const PRODUCT = {
  name: 'Brondal 2',
  /** The word that other names are built on, as in the names of servers and accounts. */
  brand: 'Brondal',
  maker: 'Brondal Systems',
  webDomain: 'brondal.example',
  supportAddress: 'support@brondal.example',
} as const
