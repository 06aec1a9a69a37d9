import type { Subject } from '../store/subject.ts'

/** What people tell those who make the program. */
export const reports: Subject<object, { problemReportOpen: true; featureRequestOpen: true }> = {
  dialogs: {
    problemReportOpen: { load: async () => (await import('./ProblemReportDialog.tsx')).ProblemReportDialog },
    featureRequestOpen: {
      load: async () => (await import('./FeatureRequestDialog.tsx')).FeatureRequestDialog,
    },
  },
}
