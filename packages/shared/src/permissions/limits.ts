/** Ten times as many as servers have. */
export const MOST_PERMISSIONS = 5_000

const LONGEST_NAME = 200

export const isPermissionName = (name: string | undefined): name is string =>
  !!name && name.length <= LONGEST_NAME
