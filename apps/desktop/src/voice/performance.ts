import { constants, setPriority } from 'node:os'
import { powerSaveBlocker } from '@brondal/shell/system/power-save-blocker.ts'

let voiceActive = false
let priorityRaised = false
let powerSaveBlockerId: number | null = null

/** While people are on a server, the computer does not fall asleep by itself. */
export function setVoicePerformanceActive(isActive: boolean): void {
  if (isActive === voiceActive) return
  voiceActive = isActive
  applyProcessPriority(isActive)
  applyPowerSaveBlocker(isActive)
}

export function resetVoicePerformance(): void {
  voiceActive = false
  applyProcessPriority(false)
  applyPowerSaveBlocker(false)
}

/** Voice has threads of its own: what it needs of the process is only that nobody has made it slower. */
function applyProcessPriority(raise: boolean): void {
  if (!['win32', 'linux'].includes(process.platform) || raise === priorityRaised) return
  try {
    setPriority(constants.priority.PRIORITY_NORMAL)
    priorityRaised = raise
    const state = raise ? 'active' : 'idle'
    console.info(
      `[audio-perf] process priority stays normal (voice ${state}; hot path remains native threads)`,
    )
  } catch (error) {
    console.warn('[audio-perf] setPriority failed', error)
  }
}

function applyPowerSaveBlocker(block: boolean): void {
  try {
    if (block) startBlocker()
    else stopBlocker()
  } catch (error) {
    console.warn('[audio-perf] power-save blocker toggle failed', error)
  }
}

function startBlocker(): void {
  if (powerSaveBlockerId !== null && powerSaveBlocker.isStarted(powerSaveBlockerId)) return
  powerSaveBlockerId = powerSaveBlocker.start('prevent-app-suspension')
  console.info('[audio-perf] power-save blocker started (voice active)')
}

function stopBlocker(): void {
  if (powerSaveBlockerId === null) return
  powerSaveBlocker.stop(powerSaveBlockerId)
  powerSaveBlockerId = null
  console.info('[audio-perf] power-save blocker stopped (voice idle)')
}
