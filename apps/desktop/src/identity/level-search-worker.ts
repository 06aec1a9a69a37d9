import { parentPort, workerData } from 'node:worker_threads'
import { findKeyOffset } from '../protocol/identity/level-search.ts'

const { publicKeyText, level } = workerData as { publicKeyText: string; level: number }
parentPort?.postMessage(findKeyOffset(publicKeyText, level))
