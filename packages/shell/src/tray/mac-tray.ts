import type { OpenTray } from './contract.ts'
import { runTrayProgram } from './tray-program.ts'

/** A click opens the menu, as it does with all others there. */
export const openMacTray: OpenTray = (_name, ...given) =>
  runTrayProgram(['osascript', '-l', 'JavaScript', '-e', SCRIPT], given)

const SCRIPT = `
ObjC.import('AppKit')
const input = $.NSFileHandle.fileHandleWithStandardInput
const output = $.NSFileHandle.fileHandleWithStandardOutput
const tell = (text) => output.writeData($(text + '\\n').dataUsingEncoding($.NSUTF8StringEncoding))
const decoded = (text) => $.NSData.alloc.initWithBase64EncodedStringOptions(text, 0)
const textOf = (data) => $.NSString.alloc.initWithDataEncoding(data, $.NSUTF8StringEncoding).js
let item, target, isReady = false, unread = ''

function show({ tooltip, image, entries }) {
  if (tooltip) item.button.toolTip = $(tooltip)
  if (image) {
    const picture = $.NSImage.alloc.initWithData(decoded(image))
    picture.size = $.NSMakeSize(18, 18)
    item.button.image = picture
  }
  if (entries) {
    const menu = $.NSMenu.alloc.init
    menu.autoenablesItems = false
    entries.forEach((entry, place) => {
      if (!entry) return menu.addItem($.NSMenuItem.separatorItem)
      const added = menu.addItemWithTitleActionKeyEquivalent($(entry.label), 'choose:', $(''))
      added.target = target
      added.tag = place
      added.enabled = entry.isEnabled
    })
    item.menu = menu
  }
}

ObjC.registerSubclass({
  name: 'TrayTarget',
  methods: {
    'choose:': { types: ['void', ['id']], implementation: (chosen) => tell(String(chosen.tag)) },
    'read:': {
      types: ['void', ['id']],
      implementation(news) {
        const data = news.userInfo.objectForKey('NSFileHandleNotificationDataItem')
        if (data.length == 0) return $.NSApp.terminate(null)
        const lines = (unread + textOf(data)).split('\\n')
        unread = lines.pop()
        for (const line of lines) show(JSON.parse(textOf(decoded(line))))
        if (lines.length > 0 && !isReady) { isReady = true; tell('ready') }
        input.readInBackgroundAndNotify
      },
    },
  },
})

function run() {
  const app = $.NSApplication.sharedApplication
  app.setActivationPolicy($.NSApplicationActivationPolicyAccessory)
  item = $.NSStatusBar.systemStatusBar.statusItemWithLength($.NSVariableStatusItemLength)
  target = $.TrayTarget.alloc.init
  const center = $.NSNotificationCenter.defaultCenter
  center.addObserverSelectorNameObject(target, 'read:', 'NSFileHandleReadCompletionNotification', input)
  input.readInBackgroundAndNotify
  app.run
}
`
