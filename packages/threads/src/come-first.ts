import { readlinkSync } from 'node:fs'
import { basename } from 'node:path'
import { promisify } from 'node:util'
import koffi from 'koffi'

/**
 * The calling thread gets the processor before whatever else is busy, such as a game. It is for threads that have little
 * to do, and have to do it in time. Fails where the system refuses that, and the thread goes on as it was.
 */
export async function comeFirst(): Promise<void> {
  if (process.platform === 'linux') await askRealtimeKit()
  if (process.platform === 'win32') joinProAudio()
}

/** As the sound servers have it: from -20, which is first, to 19. */
const NICE_LEVEL = -11
const ANSWERS_WITHIN_MS = 1000
const SYSTEM_BUS = 1

/** It gives real time, too. But then the system ends the program as soon as the thread computes for 200 ms in one go. */
async function askRealtimeKit(): Promise<void> {
  const library = koffi.load('libdbus-1.so.3')
  const dbus = {
    connect: library.func('void *dbus_bus_get_private(int bus, void *error)'),
    set_exit_on_disconnect: library.func('void dbus_connection_set_exit_on_disconnect(void *bus, int exits)'),
    new_call: library.func(
      'void *dbus_message_new_method_call(const char *to, const char *path, const char *type, const char *method)',
    ),
    append: library.func('int dbus_message_append_args(void *message, int type, ...)'),
    ask: library.func(
      'void *dbus_connection_send_with_reply_and_block(void *bus, void *message, int timeoutMs, void *error)',
    ),
    message_unref: library.func('void dbus_message_unref(void *message)'),
    close: library.func('void dbus_connection_close(void *bus)'),
    unref: library.func('void dbus_connection_unref(void *bus)'),
  }
  // Read at once: later, it would be another thread that reads.
  const threadId = BigUint64Array.of(BigInt(basename(readlinkSync('/proc/thread-self'))))
  const bus = await promisify(dbus.connect.async)(SYSTEM_BUS, null)
  if (!bus) throw new Error('There is no system bus')
  dbus.set_exit_on_disconnect(bus, 0)

  const name = 'org.freedesktop.RealtimeKit1'
  const call = dbus.new_call(name, `/${name.replaceAll('.', '/')}`, name, 'MakeThreadHighPriority')
  const [uint64, int32, end] = [...'ti\0'].map((type) => type.charCodeAt(0))
  dbus.append(call, uint64, 'void *', threadId, 'int', int32, 'void *', Int32Array.of(NICE_LEVEL), 'int', end)
  const answer = await promisify(dbus.ask.async)(bus, call, ANSWERS_WITHIN_MS, null)
  dbus.message_unref(call)
  if (answer) dbus.message_unref(answer)
  dbus.close(bus)
  dbus.unref(bus)
  if (!answer) throw new Error('RealtimeKit refuses it')
}

function joinProAudio(): void {
  const join = koffi
    .load('avrt.dll')
    .func('void *__stdcall AvSetMmThreadCharacteristicsW(const char16_t *task, _Inout_ uint32_t *index)')
  if (!join('Pro Audio', [0])) throw new Error('Windows refuses it')
}
