import type { ComponentType } from 'react'
import { AppMain } from '../main-window/AppMain.tsx'
import { AppBootGate } from './AppBootGate.tsx'
import { inPinnedWindow } from './PinnedWindow.tsx'
import { findRoute, type WindowRoute } from './window-route.ts'

const ROUTES: (WindowRoute & { load(): Promise<ComponentType> })[] = [
  {
    name: 'channel-tree',
    load: async () => (await import('../channel-tree/ChannelTreeWindow.tsx')).ChannelTreeWindow,
  },
  {
    name: 'channel-files',
    load: async () =>
      inPinnedWindow((await import('../channel-files/ChannelFilesWindow.tsx')).ChannelFilesWindow),
  },
  {
    name: 'connect',
    exact: true,
    load: async () => (await import('../connect/ConnectWindow.tsx')).ConnectWindow,
  },
  {
    name: 'settings',
    load: async () => (await import('../settings/SettingsWindow.tsx')).SettingsWindow,
  },
  {
    name: 'profiles',
    load: async () => (await import('../identity/ProfilesWindow.tsx')).ProfilesWindow,
  },
  {
    name: 'server-list',
    exact: true,
    load: async () => (await import('../server-list/ServerListWindow.tsx')).ServerListWindow,
  },
  {
    name: 'profile-create',
    load: async () => (await import('../identity/ProfileCreateWindow.tsx')).ProfileCreateWindow,
  },
  {
    name: 'server-edit',
    load: async () => inPinnedWindow((await import('../server-edit/ServerEditDialog.tsx')).ServerEditDialog),
  },
  {
    name: 'icon-viewer',
    load: async () => (await import('../server-icons/IconViewerWindow.tsx')).IconViewerWindow,
  },
  {
    name: 'permission-editor',
    load: async () =>
      inPinnedWindow(
        (await import('../permissions/editor/PermissionEditorDialog.tsx')).PermissionEditorDialog,
      ),
  },
  {
    name: 'permission-group-create',
    load: async () =>
      inPinnedWindow(
        (await import('../permissions/groups/PermissionGroupCreateDialog.tsx')).PermissionGroupCreateDialog,
      ),
  },
  {
    name: 'permission-group-rename',
    load: async () =>
      inPinnedWindow(
        (await import('../permissions/groups/PermissionGroupRenameDialog.tsx')).PermissionGroupRenameDialog,
      ),
  },
  {
    name: 'server-group-assignment',
    load: async () =>
      inPinnedWindow(
        (await import('../permissions/groups/ServerGroupAssignmentDialog.tsx')).ServerGroupAssignmentDialog,
      ),
  },
  {
    name: 'channel-edit',
    load: async () =>
      inPinnedWindow((await import('../channel-edit/ChannelEditDialog.tsx')).ChannelEditDialog),
  },
  {
    name: 'poke-received',
    load: async () => (await import('../pokes/PokeReceivedWindow.tsx')).PokeReceivedWindow,
  },
  {
    name: 'channel-description',
    load: async () =>
      (await import('../channel-description/ChannelDescriptionWindow.tsx')).ChannelDescriptionWindow,
  },
]

/**
 * The window's root view, which keeps its route: a later fragment only changes the parameters. It is there before
 * React begins, because React shows what comes after an empty picture only 300 ms later.
 */
export async function loadRoot(): Promise<ComponentType> {
  return findRoute(ROUTES, window.location.hash)?.load() ?? MainView
}

/** Part of the first script, so that the start of the application waits for no other. */
function MainView() {
  return (
    <AppBootGate>
      <AppMain />
    </AppBootGate>
  )
}
