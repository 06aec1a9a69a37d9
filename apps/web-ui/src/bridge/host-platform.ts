const AGENTS = [
  ['windows', 'win32'],
  ['linux', 'linux'],
  ['mac', 'darwin'],
] as const

type HostPlatform = (typeof AGENTS)[number][1]

function detectHostPlatform(userAgent: string): HostPlatform {
  const agent = userAgent.toLowerCase()
  return AGENTS.find(([name]) => agent.includes(name))?.[1] ?? 'win32'
}

/** The system that the pages run on, by the name that the main process has for it. */
export const hostPlatform = detectHostPlatform(navigator.userAgent)
