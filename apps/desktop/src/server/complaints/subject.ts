/*
 * Ties the complaint requests to the functions that carry them out, each with the session it came
 * with.
 */
import type { ServerSubject } from '../../session/subject.ts'
import { addComplaint, deleteComplaint, deleteComplaints, listComplaints } from './complaints.ts'

/**
 * A list request may come without a value, and then it asks for the complaints about everybody.
 */
export const complaints = {
  requests: {
    'connection.listComplaints': (wanted, { session }) => listComplaints(session, wanted?.targetDatabaseId),
    'connection.addComplaint': (complaint, { session }) => addComplaint(session, complaint),
    'connection.deleteComplaint': (complaint, { session }) => deleteComplaint(session, complaint),
    'connection.deleteComplaints': ({ targetDatabaseId }, { session }) =>
      deleteComplaints(session, targetDatabaseId),
  },
} satisfies ServerSubject
