/** What people have chosen in the dialog. */
export type SpatialChoices = {
  selectedId?: number
  hasLabels: boolean
  isTest: boolean
  radius: number
  angleStep: number
}

/** They also hold where somebody leaves a number out. */
export const USUAL = { radius: 5, angleStep: 25 }
