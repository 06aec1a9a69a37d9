/*
 * Finds out whether replacing the install folder needs root, and whether the copy should also put
 * its ownership right. One function collects facts from the disk and the system, and hands them to
 * a second one that decides from them alone and touches nothing. Paths under the user's home are
 * exempt from any repair, whether the path as given or its real one lies there.
 */
import { existsSync } from 'node:fs'
import { realpath, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join, posix } from 'node:path'
import { findProgram, runProgram } from '@brondal/shell/system/run-program.ts'
import { isInstallDirWritable, LINUX_CLIENT_EXECUTABLE_NAMES } from '../client-files.ts'

export type LinuxInstallFacts = {
  installRoot: string
  installRootRealpath: string
  homeDir: string
  homeDirRealpath: string
  writable: boolean
  ownedByRoot: boolean
  ownedByCurrentUser: boolean
  /** The system's package manager has put it there. */
  packageOwned: boolean
  pkexecAvailable: boolean
}

export type LinuxElevationDecision = {
  needsElevation: boolean
  /** It only gives the install back to root. People may decline it, and are updated all the same. */
  elevationOptional: boolean
  fixOwnership: boolean
  reason: 'not-writable' | 'repair-ownership' | 'repair-unavailable' | 'writable'
}

const PACKAGE_QUERY_WITHIN_MS = 5000

/** Whether an update of this folder needs the administrator. */
export async function resolveLinuxInstallElevation(installRoot: string): Promise<LinuxElevationDecision> {
  const homeDir = homedir()
  // A folder whose owner cannot be read gets `undefined`, not 0, so it is never taken for root's.
  const [writable, owner, installRootRealpath, homeDirRealpath] = await Promise.all([
    isInstallDirWritable(installRoot),
    stat(installRoot).then(
      ({ uid }) => uid,
      () => undefined,
    ),
    safeRealpath(installRoot),
    safeRealpath(homeDir),
  ])
  const places = { installRoot, installRootRealpath, homeDir, homeDirRealpath }
  // `getuid` does not exist on Windows, so an unknown owner has to be ruled out first, or two
  // undefined values would count as equal. Package managers are asked only about installs outside
  // home, which saves starting programs for the rest.
  const facts = {
    ...places,
    writable,
    ownedByRoot: owner === 0,
    ownedByCurrentUser: owner !== undefined && owner === process.getuid?.(),
    packageOwned: !isUnderHome(places) && (await isAnyPackageOwned(installRoot)),
    pkexecAvailable: !!findProgram('pkexec'),
  }
  const decision = decideLinuxInstallElevation(facts)
  console.info(
    `[updater] linux install ${installRoot} (real ${installRootRealpath}) writable=${writable} ownedByUser=${facts.ownedByCurrentUser} ownedByRoot=${facts.ownedByRoot} packageOwned=${facts.packageOwned} → elevation=${decision.needsElevation} (${decision.reason})`,
  )
  return decision
}

/**
 * A writable /opt/brondal2 that the user owns wants a repair: with pkexec it is offered as
 * optional elevation, without pkexec the answer is "repair-unavailable" and the update goes on
 * unelevated.
 */
export function decideLinuxInstallElevation(facts: LinuxInstallFacts): LinuxElevationDecision {
  const { installRoot, writable, ownedByRoot, ownedByCurrentUser, packageOwned, pkexecAvailable } = facts
  const isOutside = !isUnderHome(facts)
  const isSystemLocation = isOutside && ['/opt', '/usr'].some((folder) => isPathInside(installRoot, folder))
  // Outside the known system folders, say in /srv, a package or an unwritable folder of root's
  // also counts as a system install.
  const fixOwnership = isOutside && (isSystemLocation || packageOwned || (!writable && ownedByRoot))
  // Comes first because elevation is then a must. Whether the system can ask for a password at all
  // is not looked at here; the caller has to check it.
  if (!writable)
    return { needsElevation: true, elevationOptional: false, fixOwnership, reason: 'not-writable' }
  const wantsRepair = isOutside && (packageOwned || (isSystemLocation && ownedByCurrentUser))
  // Only pkexec counts for a mere repair; sudo with a dialog does not.
  const needsElevation = wantsRepair && pkexecAvailable
  const withoutElevation = wantsRepair ? 'repair-unavailable' : 'writable'
  return {
    needsElevation,
    elevationOptional: needsElevation,
    fixOwnership,
    reason: needsElevation ? 'repair-ownership' : withoutElevation,
  }
}

/** Whether the system has a way to ask for the administrator's password. */
export const isLinuxElevationAvailable = () =>
  !!findProgram('pkexec') || (!!findProgram('sudo') && !!findProgram('zenity', 'kdialog'))

/** The folder itself counts as well. */
export function isPathInside(child: string, parent: string): boolean {
  // An empty path would normalize to ".", the current folder. A blank `APPDIR` arrives here as
  // one.
  if (!child || !parent) return false
  // Both get exactly one slash at the end, so "/optional/brondal2/" does not start with "/opt/",
  // while a folder does start with itself. Only the text is compared: links have to be resolved
  // before.
  const [inner, outer] = [child, parent].map((path) => `${posix.normalize(path).replace(/\/+$/, '')}/`)
  return inner!.startsWith(outer!)
}

type Places = Pick<LinuxInstallFacts, 'installRoot' | 'installRootRealpath' | 'homeDir' | 'homeDirRealpath'>

const isUnderHome = ({ installRoot, installRootRealpath, homeDir, homeDirRealpath }: Places): boolean =>
  [installRoot, installRootRealpath].some((root) =>
    [homeDir, homeDirRealpath].some((home) => isPathInside(root, home)),
  )

/**
 * A path that cannot be resolved stands for itself, so the comparisons still have something to
 * work on.
 */
const safeRealpath = (path: string) => realpath(path).catch(() => path)

async function isAnyPackageOwned(installRoot: string): Promise<boolean> {
  // An install may have only one of the two names. With neither there, no package manager is asked
  // and the answer is false.
  const paths = LINUX_CLIENT_EXECUTABLE_NAMES.map((name) => join(installRoot, name)).filter(existsSync)
  return (await Promise.all(paths.map(isLinuxPackageOwned))).includes(true)
}

async function isLinuxPackageOwned(path: string): Promise<boolean> {
  for (const [program, option] of [
    ['dpkg', '-S'],
    ['rpm', '-qf'],
  ] as const) {
    // Each query gets a fresh time limit, so a slow dpkg takes nothing from the time of rpm.
    const signal = AbortSignal.timeout(PACKAGE_QUERY_WITHIN_MS)
    if ((await runProgram(program, [option, path], { signal })).code === 0) return true
  }
  return false
}
