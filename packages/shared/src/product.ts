/** What the product and its maker are called, and where they are found. */
export const PRODUCT = {
  name: 'Brondal 2',
  /** The word that other names are built on, as in the names of servers and accounts. */
  brand: 'Brondal',
  maker: 'Brondal Systems',
  webDomain: 'brondal.example',
  supportAddress: 'support@brondal.example',
  /** Where everyone is welcome. As long as the maker runs none, it is the server that `npm start` brings along. */
  publicServer: 'localhost',
} as const
