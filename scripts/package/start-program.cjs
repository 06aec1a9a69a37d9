// Stands inside of the installed program, and is all that it can run by itself. It belongs to no version: a new program
// may have to start the application of before.
const { existsSync, readFileSync } = require('node:fs')
const { enableCompileCache } = require('node:module')
const { homedir } = require('node:os')
const { dirname, join } = require('node:path')
const { pathToFileURL } = require('node:url')
const vm = require('node:vm')

/** The usual one would only find what Node.js itself brings along. */
const load = vm.runInThisContext('(address) => import(address)', {
  importModuleDynamically: vm.constants.USE_MAIN_CONTEXT_DEFAULT_LOADER,
})

// Whoever updates the program looks for running ones by this name.
process.title = 'brondal2'
const [program, , ...args] = process.argv
const runsScript = process.send || process.env.BRONDAL_RUNS_SCRIPT
delete process.env.BRONDAL_RUNS_SCRIPT
// What stands before the script were options of Node.js.
const words = runsScript
  ? args.slice(args.findIndex((arg) => !arg.startsWith('-')))
  : [findApplication(), ...args]
process.argv = [program, ...words]
load(pathToFileURL(words[0]).href)

function findApplication() {
  // Many systems clear their temporary folder when they start, and the first start of the day would take longer.
  if (process.platform === 'linux')
    enableCompileCache(join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'brondal2'))
  // An update that was cut short may have put the old one aside, with no new one in its place.
  const folders = ['resources', 'resources.old'].map((name) => join(dirname(process.execPath), name, 'app'))
  const folder = folders.find((folder) => existsSync(folder)) ?? folders[0]
  return join(folder, JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')).main)
}
