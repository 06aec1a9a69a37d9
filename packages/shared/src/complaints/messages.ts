import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  AddComplaintSchema,
  ComplaintEntrySchema,
  DeleteComplaintSchema,
  DeleteComplaintsSchema,
  ListComplaintsSchema,
} from './records.ts'

export const complaints = {
  'connection.listComplaints': tabRequest(mayBeLeftOut(ListComplaintsSchema), z.array(ComplaintEntrySchema)),
  'connection.addComplaint': tabRequest(AddComplaintSchema, nothing),
  'connection.deleteComplaint': tabRequest(DeleteComplaintSchema, nothing),
  /** All complaints about one client. */
  'connection.deleteComplaints': tabRequest(DeleteComplaintsSchema, nothing),
}
