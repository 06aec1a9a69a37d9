export type FileTraffic = { downloaded: number; uploaded: number }
export const noFileTraffic = (): FileTraffic => ({ downloaded: 0, uploaded: 0 })

/** The month as "2027-01". */
export type MonthOfFiles = FileTraffic & { month: string }
