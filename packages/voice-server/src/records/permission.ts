export type Permission = { value: number; negated: boolean; skip: boolean }
export type Permissions = Map<string, Permission>
