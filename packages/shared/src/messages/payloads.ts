import { z } from 'zod'

/** For a request without an argument and a reply without a value. */
export const nothing = z.void()

/** The reply that only says that it is done. */
export const done = z.object({ ok: z.literal(true) })

/** A request record that callers may leave out when they have nothing to say in it. */
export function mayBeLeftOut<Schema extends z.ZodType>(record: Schema) {
  return record.nullish().transform((value) => value ?? record.parse({}))
}

/** An unreadable or absent value counts as `fallback`. For callers the type stays that of the sound values. */
export function orElse<Schema extends z.ZodType>(schema: Schema, fallback: z.output<Schema>) {
  return schema.catch(() => fallback) as unknown as z.ZodType<z.output<Schema>, z.input<Schema>>
}
