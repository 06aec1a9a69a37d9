/*
 * Binds the PulseAudio client library through Koffi and turns what it tells into plain objects. A
 * caller registers a function with `callback`, passes its address to a request in `pa` and
 * releases the operation. The answer comes later, while the main loop dispatches, as an address
 * that one of the readers decodes. That memory is the library's and lasts only for the call, so it
 * has to be read inside it.
 */
import koffi from 'koffi'

/** An address in the library's memory. */
export type Address = bigint

/**
 * This runs on import, which throws on a computer without the library.
 */
const library = koffi.load('libpulse.so.0')
/**
 * Null stands for the running process itself, whose C library provides memcpy.
 */
const c = koffi.load(null)

/** What we use of PulseAudio's client library, by its own names. */
export const pa = {
  mainloop_new: library.func('void *pa_mainloop_new()'),
  mainloop_get_api: library.func('void *pa_mainloop_get_api(void *mainloop)'),
  mainloop_prepare: library.func('int pa_mainloop_prepare(void *mainloop, int timeoutUs)'),
  mainloop_poll: library.func('int pa_mainloop_poll(void *mainloop)'),
  mainloop_dispatch: library.func('int pa_mainloop_dispatch(void *mainloop)'),
  mainloop_free: library.func('void pa_mainloop_free(void *mainloop)'),

  context_new: library.func('void *pa_context_new(void *api, const char *name)'),
  context_connect: library.func(
    'int pa_context_connect(void *context, const char *server, int flags, void *spawn)',
  ),
  context_get_state: library.func('int pa_context_get_state(void *context)'),
  context_errno: library.func('int pa_context_errno(void *context)'),
  context_subscribe: library.func(
    'void *pa_context_subscribe(void *context, int mask, void *done, void *data)',
  ),
  context_set_subscribe_callback: library.func(
    'void pa_context_set_subscribe_callback(void *context, void *changed, void *data)',
  ),
  context_get_server_info: library.func(
    'void *pa_context_get_server_info(void *context, void *tell, void *data)',
  ),
  context_get_sink_info_list: library.func(
    'void *pa_context_get_sink_info_list(void *context, void *tell, void *data)',
  ),
  context_get_source_info_list: library.func(
    'void *pa_context_get_source_info_list(void *context, void *tell, void *data)',
  ),
  context_get_sink_input_info_list: library.func(
    'void *pa_context_get_sink_input_info_list(void *context, void *tell, void *data)',
  ),
  context_disconnect: library.func('void pa_context_disconnect(void *context)'),
  context_unref: library.func('void pa_context_unref(void *context)'),
  operation_unref: library.func('void pa_operation_unref(void *operation)'),
  proplist_gets: library.func('const char *pa_proplist_gets(void *properties, const char *name)'),
  strerror: library.func('const char *pa_strerror(int error)'),

  stream_new: library.func(
    'void *pa_stream_new(void *context, const char *name, void *sampleSpec, void *channelMap)',
  ),
  stream_set_monitor_stream: library.func(
    'int pa_stream_set_monitor_stream(void *stream, uint32_t playedStream)',
  ),
  stream_connect_record: library.func(
    'int pa_stream_connect_record(void *stream, const char *device, void *buffer, int flags)',
  ),
  stream_connect_playback: library.func(
    'int pa_stream_connect_playback(void *stream, const char *device, void *buffer, int flags, void *volume, void *sync)',
  ),
  stream_get_state: library.func('int pa_stream_get_state(void *stream)'),
  stream_cork: library.func('void *pa_stream_cork(void *stream, int isCorked, void *done, void *data)'),
  stream_flush: library.func('void *pa_stream_flush(void *stream, void *done, void *data)'),
  stream_readable_size: library.func('size_t pa_stream_readable_size(void *stream)'),
  stream_peek: library.func('int pa_stream_peek(void *stream, _Out_ void **samples, _Out_ size_t *bytes)'),
  stream_drop: library.func('int pa_stream_drop(void *stream)'),
  stream_writable_size: library.func('size_t pa_stream_writable_size(void *stream)'),
  stream_write: library.func(
    'int pa_stream_write(void *stream, void *samples, size_t bytes, void *free, int64_t offset, int seek)',
  ),
  stream_disconnect: library.func('int pa_stream_disconnect(void *stream)'),
  stream_unref: library.func('void pa_stream_unref(void *stream)'),
}

/**
 * Nothing checks the ranges. The caller must keep `bytes` within both buffers, as the input stream
 * does by taking the smaller of the room left in its block and the rest of the piece.
 */
export const memcpy = c.func('void *memcpy(void *to, void *from, size_t bytes)')

/** In place of an index. */
const NOTHING = 0xffffffff
/**
 * The array has 32 entries whatever the count, and only the first `count` mean anything. With
 * three bytes of padding after the count, this takes 4 + 32 * 4 = 132 bytes.
 */
const Channels = koffi.struct({ count: 'uint8_t', positions: koffi.array('int32_t', 32) })
/**
 * Nobody reads the volume, but leaving it out would shift what follows. In an endpoint on a 64-bit
 * system, `counterpart` lies at byte 308 and would be looked for at 176.
 */
const Volume = koffi.struct({ count: 'uint8_t', values: koffi.array('uint32_t', 32) })
/** The beginning of what is told about a sink or a source. */
const Endpoint = koffi.struct({
  name: 'str',
  index: 'uint32_t',
  description: 'str',
  sampleSpec: koffi.array('uint32_t', 3),
  channels: Channels,
  module: 'uint32_t',
  volume: Volume,
  isMuted: 'int',
  /** The sink that a source records, and the source that records a sink. */
  counterpart: 'uint32_t',
})
/** What a program plays on a sink. */
const PlayedStream = koffi.struct({
  index: 'uint32_t',
  name: 'str',
  module: 'uint32_t',
  client: 'uint32_t',
  sink: 'uint32_t',
  sampleSpec: koffi.array('uint32_t', 3),
  channels: Channels,
  volume: Volume,
  bufferUs: 'uint64_t',
  sinkUs: 'uint64_t',
  resampleMethod: 'str',
  driver: 'str',
  isMuted: 'int',
  properties: 'void *',
})
/**
 * Order and widths must match the C struct, unread fields included, because the two defaults at
 * its end are found by their offset.
 */
const Server = koffi.struct({
  userName: 'str',
  hostName: 'str',
  version: 'str',
  serverName: 'str',
  sampleSpec: koffi.array('uint32_t', 3),
  defaultSink: 'str',
  defaultSource: 'str',
})

/**
 * The result is a copy and may be kept after the callback. The call that ends a list brings no
 * endpoint, so callers check `isLast` before they read.
 */
export const readEndpoint = (
  at: Address,
): {
  name: string
  index: number
  description: string | null
  channels: { count: number; positions: Int32Array }
  /**
   * Index 0 is a valid device, so a missing counterpart has to be recognised by NOTHING and not by
   * a falsy value.
   */
  counterpart: number
} => koffi.decode(at, Endpoint)
/** Whether a source records what a sink plays. */
export const isMonitor = ({ counterpart }: { counterpart: number }) => counterpart !== NOTHING
/**
 * `properties` remains an address in the library's memory, so look things up with `proplist_gets`
 * before the callback returns.
 */
export const readPlayedStream = (
  at: Address,
): { index: number; client: number; sink: number; properties: Address } => koffi.decode(at, PlayedStream)
export const readServer = (at: Address): { defaultSink: string | null; defaultSource: string | null } =>
  koffi.decode(at, Server)

/** An operation that was asked for goes on without us. */
export function release(operation: Address | null): void {
  // A request that fails at once gives null, which must not reach the library. Otherwise this
  // gives up only our reference, and the answer still comes.
  if (operation) pa.operation_unref(operation)
}

/** What the library calls back, by the types of what it tells after the context. */
export const TELLS = {
  change: ['int', 'uint32_t', 'void *'],
  server: ['void *', 'void *'],
  endpoint: ['void *', 'int', 'void *'],
}

/**
 * The second value is passed on as `isLast` but is one only for `TELLS.endpoint`. For `change` it
 * is an index, and for `server` the user data. Koffi has a limited number of places for such
 * functions, so each needs its `free`.
 */
export function callback(
  tells: string[],
  call: (first: never, isLast: number) => void,
): { at: Address; free(): void } {
  const at = koffi.register(
    (_context: Address, first: never, isLast: number) => call(first, isLast),
    koffi.pointer(koffi.proto('void', ['void *', ...tells])),
  )
  // Free it only when the library can no longer call it. A closing connection therefore lets go of
  // its context first and closes its lists after that.
  return { at, free: () => koffi.unregister(at) }
}
