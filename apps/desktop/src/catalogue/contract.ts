/**
 * What the kinds of extensions share: sound packs, themes and plugins. All of it works in the background, and what it
 * refuses it refuses with a `Failure` that people can read.
 *
 * What the settings page "Extensions" shows of a kind is an `ExtensionKind` (web-ui/src/store/extension-kind.ts).
 */
export { unpackArchive } from './archive.ts'
export { findChosenFolder } from './chosen-source.ts'
export { downloadFile } from './download.ts'
export { copyFolder, replaceFolder } from './folders.ts'
export { listCatalogue } from './list.ts'
export { makeOwnFolder } from './own-folder.ts'
