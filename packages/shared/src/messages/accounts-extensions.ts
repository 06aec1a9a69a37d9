import { z } from 'zod'
import * as application from '../records/application.ts'
import * as servers from '../records/bookmarks-servers.ts'
import * as forum from '../records/forum.ts'
import { IdentityInfoSchema, RenameIdentityRequestSchema } from '../records/identity-voice-state.ts'
import {
  NativeStatusSchema,
  PluginListEntrySchema,
  PluginOpenUiResultSchema,
} from '../records/plugins-natives.ts'
import { ActiveSoundPackSchema, ImportedSoundPackSchema } from '../records/sound-packs.ts'
import { ActiveThemePayloadSchema, ThemeListEntrySchema } from '../records/themes.ts'
import { event, request } from './operation.ts'
import { done, mayBeLeftOut, nothing, orElse } from './payloads.ts'

const id = z.string()
const path = z.string()
const identities = z.array(IdentityInfoSchema)
const bookmarks = z.array(servers.BookmarkSchema)
const plugins = z.array(PluginListEntrySchema)
const named = done.extend({ id: z.string() })
const openedFolder = done.extend({ path: z.string() })
const createdFolder = openedFolder.extend({ id: z.string() })

export const accountAndExtensionFamilies = {
  identities: {
    list: request(nothing, identities),
    getActive: request(nothing, IdentityInfoSchema),
    setActive: request(id, IdentityInfoSchema),
    create: request(z.string(), IdentityInfoSchema),
    importFile: request(path, IdentityInfoSchema),
    exportFile: request(z.object({ id, path }), done),
    delete: request(id, identities),
    rename: request(RenameIdentityRequestSchema, IdentityInfoSchema),
  },

  bookmarks: {
    list: request(nothing, bookmarks),
    save: request(servers.SaveBookmarkSchema, bookmarks),
    delete: request(id, bookmarks),
    exportFile: request(path, z.object({ count: z.number() })),
    importFile: request(path, bookmarks),
  },

  serverList: {
    list: request(nothing, servers.WeblistServersResponseSchema),
  },

  serverNicknames: {
    list: request(nothing, servers.ServerNicknameListSchema),
    create: request(servers.ServerNicknameCreateSchema, servers.ServerNicknameListSchema),
    update: request(servers.ServerNicknameUpdateSchema, servers.ServerNicknameListSchema),
    delete: request(servers.ServerNicknameDeleteSchema, servers.ServerNicknameListSchema),
  },

  // Logged out, the account and its badges are null.
  forum: {
    login: request(forum.ForumLoginSchema, forum.ForumIdentitySchema),
    logout: request(nothing, nothing),
    getAccount: request(nothing, forum.ForumIdentitySchema.nullable()),
    getBadges: request(nothing, forum.ForumBadgesStateSchema.nullable()),
    syncBadges: request(nothing, forum.ForumBadgesStateSchema),
    redeemBadge: request(forum.ForumBadgeRedeemSchema, forum.ForumBadgesStateSchema),
    equipBadges: request(forum.ForumBadgeEquipSchema, forum.ForumBadgesStateSchema),
    accountChanged: event(forum.ForumIdentitySchema.nullable()),
  },

  plugins: {
    list: request(nothing, plugins),
    enable: request(id, plugins),
    disable: request(id, plugins),
    install: request(path, plugins),
    uninstall: request(id, plugins),
    installFromCatalog: request(application.PluginCatalogInstallRequestSchema, plugins),
    openUi: request(id, PluginOpenUiResultSchema),
    changed: event(plugins),
  },

  soundPacks: {
    list: request(nothing, z.array(ImportedSoundPackSchema)),
    import: request(
      nothing,
      ImportedSoundPackSchema.pick({
        id: true,
        name: true,
        author: true,
        version: true,
        source: true,
        files: true,
      }),
    ),
    delete: request(id, done),
    openFolder: request(nothing, openedFolder),
    createFolder: request(z.string().optional(), createdFolder),
    listCatalog: request(
      mayBeLeftOut(application.PackCatalogListRequestSchema),
      z.array(application.PackCatalogEntrySchema),
    ),
    download: request(application.PackCatalogDownloadRequestSchema, ImportedSoundPackSchema),
    getActive: request(nothing, ActiveSoundPackSchema),
    setActive: request(id, named),
    /** Themes and plugins report their downloads here too. */
    downloadProgressed: event(application.PackDownloadProgressSchema),
    activeChanged: event(z.object({ id: z.string() })),
  },

  themes: {
    list: request(nothing, z.array(ThemeListEntrySchema)),
    getActive: request(nothing, ActiveThemePayloadSchema),
    /** Empty or 'default' for the built-in look. */
    setActive: request(id, named),
    create: request(z.string().optional(), createdFolder),
    import: request(nothing, ThemeListEntrySchema),
    delete: request(id, done),
    /** One theme's folder, or the folder of all. */
    openFolder: request(id.optional(), openedFolder),
    download: request(
      application.PackCatalogDownloadRequestSchema.extend({ name: z.string().optional() }),
      ThemeListEntrySchema,
    ),
    activeChanged: event(ActiveThemePayloadSchema),
  },

  natives: {
    getStatus: request(nothing, NativeStatusSchema),
  },

  updater: {
    /** Opens the updater window, which then asks for the status itself. */
    check: request(nothing, done),
    refresh: request(nothing, application.UpdaterStatusSchema),
    download: request(nothing, application.UpdateDownloadResultSchema),
    getChannel: request(
      nothing,
      z.object({ channel: application.UpdateChannelSchema, releaseChannelEnabled: z.boolean() }),
    ),
    setChannel: request(orElse(z.string(), 'beta'), application.UpdaterStatusSchema),
    statusChanged: event(application.UpdaterStatusSchema),
    progressed: event(application.UpdaterProgressSchema),
    logged: event(application.UpdaterLogEntrySchema),
    failed: event(application.UpdaterFinishSchema),
  },
}
