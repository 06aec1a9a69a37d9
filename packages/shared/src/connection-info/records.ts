import { z } from 'zod'
import { positiveNumber } from '../messages/fields.ts'

// Bandwidths are bytes per second, losses percent from 0 to 100.

export const ServerConnectionInfoSchema = z.object({
  name: z.string(),
  version: z.string(),
  platform: z.string(),
  license: z.string(),
  uptime: z.string(),
  address: z.string(),
  pingMs: z.number(),
  packetLossPercent: z.number(),
  packetsReceived: z.number(),
  packetsSent: z.number(),
  bytesReceived: z.number(),
  bytesSent: z.number(),
  bandwidthReceivedLastSecond: z.number(),
  bandwidthSentLastSecond: z.number(),
  bandwidthReceivedLastMinute: z.number(),
  bandwidthSentLastMinute: z.number(),
  filetransferBandwidthReceived: z.number(),
  filetransferBandwidthSent: z.number(),
  filetransferBytesReceived: z.number(),
  filetransferBytesSent: z.number(),
})
export type ServerConnectionInfo = z.infer<typeof ServerConnectionInfoSchema>

/** -1 where the server told nothing. */
const counter = z.number().default(0)

const ClientConnectionStreamStatsSchema = z.object({
  packetLossTotalPercent: counter,
  packetLossIncomingPercent: counter,
  packetLossOutgoingPercent: counter,
  packetsReceived: counter,
  packetsSent: counter,
  bytesReceived: counter,
  bytesSent: counter,
  bandwidthReceivedLastSecond: counter,
  bandwidthSentLastSecond: counter,
  bandwidthReceivedLastMinute: counter,
  bandwidthSentLastMinute: counter,
})
export type ClientConnectionStreamStats = z.infer<typeof ClientConnectionStreamStatsSchema>

const quota = z.union([z.number(), z.literal('unlimited')]).default('unlimited')

export const ClientConnectionInfoSchema = z.object({
  clientId: positiveNumber,
  nickname: z.string(),
  connectedTimeMs: z.number().nonnegative().default(0),
  idleTimeMs: z.number().nonnegative().default(0),
  /** 0 when unknown. */
  pingMs: z.number().default(0),
  pingDeviationMs: z.number().default(0),
  /** Empty when the server does not show it to us. */
  address: z.string().default(''),
  total: ClientConnectionStreamStatsSchema,
  speech: ClientConnectionStreamStatsSchema,
  keepalive: ClientConnectionStreamStatsSchema,
  control: ClientConnectionStreamStatsSchema,
  filetransferBandwidthReceived: counter,
  filetransferBandwidthSent: counter,
  monthBytesDownloaded: z.number().default(0),
  monthBytesUploaded: z.number().default(0),
  downloadQuota: quota,
  uploadQuota: quota,
})
export type ClientConnectionInfo = z.infer<typeof ClientConnectionInfoSchema>

export const GetClientConnectionInfoRequestSchema = z.object({ clientId: positiveNumber })
