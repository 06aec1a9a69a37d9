import { z } from 'zod'
import { positiveNumber, textOfLength } from '../messages/fields.ts'

// Times are Unix seconds, as the server gives them.

export const ComplaintEntrySchema = z.object({
  targetDatabaseId: positiveNumber,
  targetName: z.string(),
  fromDatabaseId: positiveNumber,
  fromName: z.string(),
  message: z.string(),
  timestamp: z.int(),
})
export type ComplaintEntry = z.infer<typeof ComplaintEntrySchema>

export const ListComplaintsSchema = z.object({
  /** Absent lists the complaints about everyone. */
  targetDatabaseId: positiveNumber.optional(),
})

export const AddComplaintSchema = z.object({
  targetDatabaseId: positiveNumber,
  message: textOfLength(1, 2000),
})
export type AddComplaint = z.infer<typeof AddComplaintSchema>

export const DeleteComplaintSchema = z.object({
  targetDatabaseId: positiveNumber,
  fromDatabaseId: positiveNumber,
})
export type DeleteComplaint = z.infer<typeof DeleteComplaintSchema>

export const DeleteComplaintsSchema = z.object({ targetDatabaseId: positiveNumber })
