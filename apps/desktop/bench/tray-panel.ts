import { createBroker, createClient } from 'dbus-native'

// A bus with a panel that reads the whole picture whenever it is told of a new one.
const ITEM = 'org.kde.StatusNotifierItem'
const WATCHER = 'org.kde.StatusNotifierWatcher'

const bus = createBroker()
const busAddress = await new Promise<string>((resolve) => bus.listen({}, (_, address) => resolve(address)))
const panel = createClient({ busAddress })
let pictures = 0

panel.exportInterface(
  { RegisterStatusNotifierItem() {}, IsStatusNotifierHostRegistered: true },
  '/StatusNotifierWatcher',
  {
    name: WATCHER,
    methods: { RegisterStatusNotifierItem: ['s', '', [], []] },
    properties: { IsStatusNotifierHostRegistered: 'b' },
  },
)
await panel.requestName(WATCHER, 0)
await panel.addMatch(`type='signal',interface='${ITEM}'`)
panel.connection.on('message', async ({ member, sender, path }) => {
  const property = { NewIcon: 'IconPixmap', NewToolTip: 'ToolTip' }[member!]
  if (!property) return
  const asked = { interface: 'org.freedesktop.DBus.Properties', member: 'Get', signature: 'ss' }
  await panel.invoke({ destination: sender!, path: path!, ...asked, body: [ITEM, property] })
  if (property === 'IconPixmap') pictures += 1
})
process.on('message', () => process.send!(pictures))
process.send!(busAddress)
