/*
 * Declares the operations of the `app` family as plain data; no handler runs here. A request entry
 * pairs the schema of what is asked with that of the reply, while an event entry holds its payload
 * schema alone. The builder chosen sets the `tab` field: `request` gives 'none', `tabRequest`
 * 'needed' and `anyTabRequest` 'optional'. Lenient input is built in by wrapping: `mayBeLeftOut`
 * turns null or nothing into the parsed empty record, and `orElse` puts a fallback in place of an
 * unreadable value. Preferences, status news and the video window use one schema for both reply
 * and change event, so a page reads the two alike.
 */
import { z } from 'zod'
import * as application from '../records/application.ts'
import { ConnectUrlInfoSchema, PokeReceivedSchema } from '../records/connection.ts'
import { filledText } from '../records/fields.ts'
import {
  AutostartStateSchema,
  StatusBarDisplayPreferencesSchema,
  ViewPreferencesSchema,
} from '../records/preferences.ts'
import { ChannelVideoWindowModeSchema, ChannelVideoWindowStateSchema } from '../records/video.ts'
import * as windows from '../records/windows.ts'
import { anyTabRequest, event, request, tabRequest } from './operation.ts'
import { done, mayBeLeftOut, nothing, orElse } from './payloads.ts'

/**
 * Shared by the open and the save dialog, where the list itself is optional. A filter needs both
 * fields: { name: 'Images', extensions: ['png'] } passes, while extensions given as the bare text
 * 'png' fail. Such a failure refuses the whole request, since `mayBeLeftOut` steps in only for
 * null or undefined. The texts themselves are not checked, so '.png', an empty name and an empty
 * list of extensions get through as well.
 */
const fileFilters = z.array(z.object({ name: z.string(), extensions: z.array(z.string()) }))
/**
 * The reply of `getChannelTreePopout` and the payload of `channelTreePopoutChanged` share this
 * record, so a page can ask once for the present state and then take each event as its
 * replacement. The requests that open and close the tree window answer with `done` alone, which
 * does not carry the state. A field added here reaches both the reply and the event.
 */
const treePopout = z.object({ open: z.boolean() })
/**
 * One text for the three ways in which a field of `writeFile` can fail: a path that is no string,
 * an empty path, and data that is no Uint8Array. A request of { path: '/a' } fails on the absent
 * data with this text. Bytes have to arrive as a real Uint8Array or a subclass such as Node's
 * Buffer; a plain array like [1, 2] or a bare ArrayBuffer is refused. A request that is no object
 * at all gets zod's own message instead.
 */
const invalidWrite = 'Ungültige Schreibanfrage'

/**
 * Where a wrapper stands decides what it forgives. In `setColorScheme` the fallback sits on the
 * field, so { scheme: 'sepia' } and {} both give 'dark', but a request of undefined is refused. In
 * `controlVideoWindow` it surrounds the whole payload, so even undefined becomes { action: 'get'
 * }. A record inside `mayBeLeftOut` must accept {}, because that is what gets parsed in its place;
 * records with required fields, such as the one for renaming a group, therefore stand bare.
 * `setAutostart` takes {} but not undefined, unlike `setViewPreferences`.
 */
export const applicationFamilies = {
  app: {
    getVersion: request(nothing, z.string()),
    getAboutInfo: request(nothing, application.AboutInfoSchema),
    getChangelog: request(nothing, z.string()),
    /** Opens only safe links. Any other is logged, and the request succeeds. */
    openExternal: request(z.string(), nothing),
    openUrlPreview: request(z.string(), done),
    /** Where people open an account and read on. */
    openCommunityPage: request(nothing, nothing),
    /** Whether passwords and logins outlast the application. */
    keepsSecrets: request(nothing, z.boolean()),
    openLogsFolder: request(nothing, done),
    /** What a page could not draw. Its own console is gone with it. */
    logPageFault: request(z.string(), done),
    previewReportLogs: request(nothing, application.ProblemReportLogPreviewSchema),
    sendProblemReport: request(application.SendProblemReportSchema, application.ReportSubmitResultSchema),
    sendFeatureRequest: request(application.SendFeatureRequestSchema, application.ReportSubmitResultSchema),
    installFromPortable: request(nothing, nothing),

    flashWindow: request(nothing, nothing),
    setColorScheme: request(z.object({ scheme: orElse(z.enum(['light', 'dark']), 'dark') }), nothing),
    /** Any text may come: one that is no colour gives the usual one. */
    setTalkGlowColor: request(
      mayBeLeftOut(z.object({ color: z.string().optional() })),
      done.extend({ color: z.string() }),
    ),
    setMainWindowLayout: request(
      z.object({
        mode: orElse(z.enum(['tree-only', 'normal']), 'normal'),
        treeColumnWidth: z.number().optional(),
      }),
      done,
    ),
    resizeWindow: request(
      z.object({
        width: z.number().optional(),
        height: z.number().optional(),
      }),
      z.object({ ok: z.boolean() }),
    ),

    /** A list of paths when several may be chosen, null when cancelled. */
    showOpenDialog: request(
      mayBeLeftOut(
        z.object({
          title: z.string().optional(),
          directory: z.boolean().optional(),
          multiSelections: z.boolean().optional(),
          filters: fileFilters.optional(),
        }),
      ),
      z.union([z.string(), z.array(z.string())]).nullable(),
    ),
    showSaveDialog: request(
      mayBeLeftOut(
        z.object({
          title: z.string().optional(),
          defaultPath: z.string().optional(),
          filters: fileFilters.optional(),
        }),
      ),
      z.string().nullable(),
    ),
    getFolder: request(z.string(), z.string()),
    writeFile: request(
      z.object({
        path: z.string(invalidWrite).min(1, invalidWrite),
        data: z.instanceof(Uint8Array, { error: invalidWrite }),
      }),
      done,
    ),

    openServerEditWindow: tabRequest(mayBeLeftOut(windows.OpenServerEditWindowSchema), done),
    openIconViewerWindow: tabRequest(mayBeLeftOut(windows.OpenIconViewerWindowSchema), done),
    openPermissionEditorWindow: tabRequest(mayBeLeftOut(windows.OpenPermissionEditorWindowSchema), done),
    openPermissionGroupCreateWindow: tabRequest(windows.OpenPermissionGroupCreateWindowSchema, done),
    openPermissionGroupRenameWindow: tabRequest(windows.OpenPermissionGroupRenameWindowSchema, done),
    openServerGroupAssignmentWindow: tabRequest(windows.OpenServerGroupAssignmentWindowSchema, done),
    openChannelEditWindow: tabRequest(windows.OpenChannelEditWindowSchema, done),
    openChannelDescriptionWindow: tabRequest(mayBeLeftOut(windows.OpenChannelDescriptionWindowSchema), done),
    openSettingsWindow: anyTabRequest(mayBeLeftOut(windows.OpenSettingsWindowSchema), done),
    openProfilesWindow: request(nothing, done),
    openServerListWindow: request(nothing, done),
    openUpdaterWindow: request(nothing, done),
    openProfileCreateWindow: request(nothing, done),
    openChannelFilesWindow: tabRequest(windows.OpenChannelFilesWindowSchema, done),
    openPokeReceivedWindow: request(windows.OpenPokeReceivedWindowSchema, done),
    openConnectWindow: request(nothing, nothing),
    hideMainWindow: request(nothing, nothing),
    showMainWindow: request(nothing, nothing),
    quit: request(nothing, nothing),

    getChannelDescriptionState: tabRequest(nothing, windows.ChannelDescriptionWindowStateSchema.nullable()),
    applyChannelDescription: tabRequest(windows.ChannelDescriptionAppliedSchema, done),
    previewChannelDescription: request(windows.ChannelDescriptionPreviewEventSchema, done),
    clearChannelDescriptionPreview: request(nothing, done),
    channelDescriptionApplied: event(windows.ChannelDescriptionAppliedSchema),
    channelDescriptionPreviewed: event(windows.ChannelDescriptionPreviewEventSchema),
    channelDescriptionPreviewCleared: event(nothing),

    /** Newest first. */
    getReceivedPokes: request(nothing, z.array(PokeReceivedSchema)),
    /** Names the newest that people have seen. The window stays for what has come since. */
    dismissPokes: request(z.string(), done),
    /** To the poke window only. */
    receivedPokesChanged: event(z.array(PokeReceivedSchema)),

    controlVideoWindow: request(
      orElse(ChannelVideoWindowModeSchema, { action: 'get' }),
      ChannelVideoWindowStateSchema,
    ),
    /** To the main window only, as the next one. */
    videoWindowChanged: event(ChannelVideoWindowStateSchema),
    channelTreePopoutChanged: event(treePopout),
    openChannelTreeWindow: request(nothing, done),
    closeChannelTreeWindow: request(nothing, done),
    getChannelTreePopout: request(nothing, treePopout),

    /** To the main window only. */
    connectUrlReceived: event(ConnectUrlInfoSchema),
    /** A connect URL that came before the main page listened. Taking it clears it. */
    takePendingConnectUrl: request(nothing, ConnectUrlInfoSchema.nullable()),
    /** True once per start of the program, for the main window. */
    claimStartupConnect: request(nothing, z.boolean()),

    getAutostart: request(nothing, AutostartStateSchema),
    setAutostart: request(
      AutostartStateSchema.pick({ enabled: true, startHidden: true }).partial(),
      AutostartStateSchema,
    ),
    getViewPreferences: request(nothing, ViewPreferencesSchema),
    setViewPreferences: request(mayBeLeftOut(ViewPreferencesSchema.partial()), ViewPreferencesSchema),
    viewPreferencesChanged: event(ViewPreferencesSchema),
    getStatusBarPreferences: request(nothing, StatusBarDisplayPreferencesSchema),
    setStatusBarPreferences: request(
      mayBeLeftOut(StatusBarDisplayPreferencesSchema.partial()),
      StatusBarDisplayPreferencesSchema,
    ),
    statusBarPreferencesChanged: event(StatusBarDisplayPreferencesSchema),
    getStatusNews: request(nothing, z.array(application.StatusNewsItemSchema)),
    refreshStatusNews: request(
      z.object({ lang: orElse(z.enum(['de', 'en']), 'de') }),
      z.array(application.StatusNewsItemSchema),
    ),
    statusNewsChanged: event(z.array(application.StatusNewsItemSchema)),

    getSystemLocale: request(nothing, z.string()),
    /** A language code or a stored language label. Empty takes the system's language. */
    setLanguage: request(
      mayBeLeftOut(z.object({ language: z.string().optional() })),
      done.extend({ language: filledText }),
    ),
    languageChanged: event(z.object({ language: filledText })),
  },
}
