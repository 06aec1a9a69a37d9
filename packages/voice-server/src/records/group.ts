import type { Permissions } from './permission.ts'

export type Group = { id: number; name: string; type: number; permissions: Permissions }
