export type FileTraffic = { downloaded: number; uploaded: number }
/** The month as "2027-01". */
export type MonthOfFiles = FileTraffic & { month: string }
