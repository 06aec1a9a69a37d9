export type Codec = ReturnType<typeof createCodec>

/**
 * Turns values into bytes and back, and keeps `undefined`, null, absent fields, bytes, dates and 64-bit integers
 * apart. A frame is its length, the length of its head, the head, and all bytes as they are. The head is the value
 * as JSON, with a mark for each place that JSON cannot express.
 *
 * The pages get this function as text, so it must hold all that it uses.
 */
export function createCodec(toBytes = (text: string): Uint8Array => new TextEncoder().encode(text)) {
  type Path = (string | number)[]
  type Mark = [path: Path, kind: string, data?: string | number]
  type Container = Record<string | number, unknown>

  const lengthsBytes = 8
  /** Less than this is copied out of a frame, so that a small value does not keep a large frame alive. */
  const largeBytes = 65_536
  const byteKinds = new Map<string, new (bytes: ArrayBuffer) => ArrayBufferView>(
    [
      Int8Array,
      Uint8ClampedArray,
      Int16Array,
      Uint16Array,
      Int32Array,
      Uint32Array,
      Float32Array,
      Float64Array,
      BigInt64Array,
      BigUint64Array,
      DataView,
    ].map((kind) => [kind.name, kind]),
  )

  /** Answers the parts of the frame one by one: joining them would copy what may be hundreds of megabytes. */
  function encode(value: unknown): Uint8Array[] {
    const marks: Mark[] = []
    const bytes: Uint8Array[] = []
    const path: Path = [0]
    const head = toBytes(JSON.stringify([[plain(value)], marks]))
    const parts = [new Uint8Array(lengthsBytes), head, ...bytes]
    const lengths = new DataView(parts[0]!.buffer)
    lengths.setUint32(
      0,
      parts.reduce((length, part) => length + part.length, 0),
    )
    lengths.setUint32(4, head.length)
    return parts

    function plain(value: unknown): unknown {
      switch (typeof value) {
        case 'string':
        case 'boolean':
          return value
        case 'number':
          return Number.isFinite(value) ? value : mark('number', String(value))
        case 'undefined':
          return mark('undefined')
        case 'bigint':
          return mark('bigint', String(value))
        case 'object':
          return value === null ? null : plainObject(value)
      }
      throw new TypeError(`A ${typeof value} cannot be sent.`)
    }

    function plainObject(value: object): unknown {
      const kind = Object.prototype.toString.call(value).slice(8, -1)
      if (kind === 'Date') return mark('Date', String((value as Date).getTime()))
      if (kind === 'ArrayBuffer') return markBytes(kind, new Uint8Array(value as ArrayBuffer))
      if (ArrayBuffer.isView(value)) {
        return markBytes(kind, new Uint8Array(value.buffer, value.byteOffset, value.byteLength))
      }
      if (kind !== 'Object' && kind !== 'Array')
        throw new TypeError(`A value of type ${kind} cannot be sent.`)

      // Most values hold nothing special and need no copy.
      let copy: Container | undefined
      const fields = value as Container
      for (const key of Object.keys(fields)) {
        path.push(key)
        const field = plain(fields[key])
        path.pop()
        if (field === fields[key]) continue
        copy ??= (kind === 'Array' ? [...(value as unknown[])] : { ...value }) as Container
        copy[key] = field
      }
      return copy ?? value
    }

    function markBytes(kind: string, part: Uint8Array): null {
      if (part.length > 0) bytes.push(part)
      return mark(kind, part.length)
    }

    function mark(kind: string, data?: string | number): null {
      marks.push([[...path], kind, data])
      return null
    }
  }

  /** Answers the values of one or more frames. Throws when they were not written by `encode`. */
  function decode(frames: Uint8Array): unknown[] {
    const values: unknown[] = []
    const lengths = new DataView(frames.buffer, frames.byteOffset, frames.byteLength)
    for (let start = 0; start < frames.length; ) {
      const end = start + lengths.getUint32(start)
      if (end < start + lengthsBytes || end > frames.length) throw new Error('The frame is damaged.')
      values.push(decodeFrame(frames.subarray(start, end), lengths.getUint32(start + 4)))
      start = end
    }
    return values
  }

  function decodeFrame(frame: Uint8Array, headLength: number): unknown {
    let position = lengthsBytes + headLength
    const [root, marks]: [unknown, Mark[]] = JSON.parse(
      new TextDecoder().decode(frame.subarray(lengthsBytes, position)),
    )

    for (const [path, kind, data] of marks) {
      const last = path.pop()!
      const container = path.reduce(field, root) as Container
      field(container, last)
      container[last] = restore(kind, data!)
    }
    return field(root, 0)

    /** Own fields only: a path must not lead to what all objects share. */
    function field(container: unknown, key: string | number): unknown {
      if (!Object.hasOwn(container as object, key)) throw new Error('The frame is damaged.')
      return (container as Container)[key]
    }

    function restore(kind: string, data: string | number): unknown {
      if (kind === 'undefined') return undefined
      if (kind === 'number') return Number(data)
      if (kind === 'bigint') return BigInt(data)
      if (kind === 'Date') return new Date(Number(data))
      const bytes = takeBytes(Number(data))
      if (kind === 'Uint8Array') return bytes
      const whole = bytes.byteLength === bytes.buffer.byteLength ? bytes : new Uint8Array(bytes)
      if (kind === 'ArrayBuffer') return whole.buffer
      return new (byteKinds.get(kind)!)(whole.buffer)
    }

    function takeBytes(length: number): Uint8Array<ArrayBuffer> {
      const start = position
      position += length
      if (!(length >= 0 && position <= frame.length)) throw new Error('The frame is damaged.')
      if (length < largeBytes) return new Uint8Array(frame.subarray(start, position))
      return new Uint8Array(frame.buffer as ArrayBuffer, frame.byteOffset + start, length)
    }
  }

  return { encode, decode }
}
