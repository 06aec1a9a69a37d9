import type { Subject } from '../store/subject.ts'

/** Looks of the program that people make and exchange. How a window wears one stands in `appearance.ts`. */
export const themes: Subject<object> = {
  extensions: {
    theme: async () => (await import('./extension-kind.tsx')).themeKind,
  },
}
