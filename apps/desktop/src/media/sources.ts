import type { RequestHandlers } from '../requests/subject.ts'

/** The screens and windows that people can share. */
export const sources = {} satisfies RequestHandlers
