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
  /** Accounts, badges, server nicknames, the public server list and the news. It comes with `npm start` too. */
  communityUrl: 'http://localhost:9986',
} as const
