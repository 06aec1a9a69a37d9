/** Servers cut longer messages without a word. What counts is the line as it travels, with its markup. */
export const MOST_MESSAGE_CHARACTERS = 8192
export const MOST_POKE_CHARACTERS = 1000

/** What a conversation keeps. The oldest events go first, then the oldest lines. */
export const MOST_CONVERSATION_LINES = 2000
export const MOST_CONVERSATION_CHARACTERS = 1_000_000
