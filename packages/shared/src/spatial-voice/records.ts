import { z } from 'zod'

/** A client's place, in world units on the plane of x and z. */
const SpatialPoseSchema = z.object({
  x: z.number(),
  y: z.number(),
  z: z.number(),
  voiceRange: z.number().optional(),
  alive: z.boolean().optional(),
  volumeOverride: z.number().optional(),
})
export type SpatialPose = z.infer<typeof SpatialPoseSchema>

const SpatialClientEntrySchema = z.object({
  clientId: z.number(),
  nickname: z.string().optional(),
  /** The placement in the dialog's grid. */
  uiX: z.number().optional(),
  uiZ: z.number().optional(),
  pose: SpatialPoseSchema,
})
export type SpatialClientEntry = z.infer<typeof SpatialClientEntrySchema>

export const SpatialStateSchema = z.object({
  enabled: z.boolean(),
  source: z.enum(['plugin', 'none']),
  listener: z.object({ x: z.number(), y: z.number(), z: z.number(), yawDeg: z.number() }),
  clients: z.array(SpatialClientEntrySchema),
  /** A plugin owns the positions. */
  pluginLocked: z.boolean(),
})
export type SpatialState = z.infer<typeof SpatialStateSchema>

/** Applied in the order of the fields. */
export const SpatialStateUpdateSchema = z.object({
  reset: z.boolean().optional(),
  enabled: z.boolean().optional(),
  centerAll: z.boolean().optional(),
  arrangeAroundMe: z.object({ radius: z.number().optional(), angleStep: z.number().optional() }).optional(),
  clients: z
    .array(
      z.object({
        clientId: z.number(),
        uiX: z.number().default(0),
        uiZ: z.number().default(0),
        nickname: z.string().optional(),
      }),
    )
    .optional(),
})
export type SpatialStateUpdate = z.infer<typeof SpatialStateUpdateSchema>
