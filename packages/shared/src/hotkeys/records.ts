import { z } from 'zod'

export const PttConfigSchema = z.object({ enabled: z.boolean(), binding: z.string() })
export type PttConfig = z.infer<typeof PttConfigSchema>

export const HotkeyActionBindingSchema = z.object({ id: z.string(), binding: z.string() })
export type HotkeyActionBinding = z.infer<typeof HotkeyActionBindingSchema>

/**
 * The programs in which hotkeys work. On X, those that write work in the main window only, and in a session of Wayland
 * only programs that still use X count, as most games do.
 */
export const KeyReachSchema = z.enum(['everywhere', 'x11', 'wayland', 'mainWindow'])
export type KeyReach = z.infer<typeof KeyReachSchema>
