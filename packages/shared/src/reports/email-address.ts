/** Strangers send long ones, too: it looks at each letter once. */
export const isEmailAddress = (text: string) => /^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/.test(text)
