import { type Allowance, createAllowance } from './allowance.ts'

/** Key frames are large, however little was agreed. */
const AT_ONCE_BYTES = 1_500_000

/**
 * What a page may send of all that was accepted, together. It outlasts the streams and the connection: who begins anew has
 * no more than before.
 */
export const createShare = (): Allowance => createAllowance(0, AT_ONCE_BYTES)
