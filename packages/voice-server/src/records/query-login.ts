/** A tool's login, which nothing here answers yet. */
export type QueryLogin = { name: string; uid: string }
