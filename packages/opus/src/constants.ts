/** libopus's own numbers. */
export const Application = { Voip: 2048, Audio: 2049 } as const
export const Signal = { Auto: -1000, Voice: 3001, Music: 3002 } as const
/**
 * Both are negative, so neither can be taken for a number of bits per second.
 */
export const Bitrate = { Auto: -1000, Max: -1 } as const
export const Bandwidth = {
  Narrowband: 1101,
  Mediumband: 1102,
  Wideband: 1103,
  Superwideband: 1104,
  Fullband: 1105,
} as const

/** What an encoder can be told with one whole number. */
export const EncoderCtl = {
  SetApplication: 4000,
  SetBitrate: 4002,
  SetMaxBandwidth: 4004,
  SetVbr: 4006,
  SetBandwidth: 4008,
  SetComplexity: 4010,
  SetInBandFec: 4012,
  SetPacketLossPercent: 4014,
  SetDtx: 4016,
  SetVbrConstraint: 4020,
  SetForceChannels: 4022,
  SetSignal: 4024,
  SetLsbDepth: 4036,
  SetExpertFrameDuration: 4040,
  SetPredictionDisabled: 4042,
  SetPhaseInversionDisabled: 4046,
} as const
export const DecoderCtl = { SetGain: 4034, SetPhaseInversionDisabled: 4046 } as const
/**
 * CodecState.set lets only these through. A request that asks, such as 4003, must stay out:
 * libopus would take its value for an address to write to.
 */
export const ENCODER_INTEGER_CTL_REQUESTS: ReadonlySet<number> = new Set(Object.values(EncoderCtl))
export const DECODER_INTEGER_CTL_REQUESTS: ReadonlySet<number> = new Set(Object.values(DecoderCtl))

/**
 * All are below zero, while a successful call answers zero or more, so CodecState.check needs only
 * the sign.
 */
export const OpusErrorCode = {
  BadArg: -1,
  BufferTooSmall: -2,
  InternalError: -3,
  InvalidPacket: -4,
  Unimplemented: -5,
  InvalidState: -6,
  AllocFail: -7,
} as const

/**
 * Type and table share a name, so one import serves for both.
 */
export type Application = (typeof Application)[keyof typeof Application]
export type Signal = (typeof Signal)[keyof typeof Signal]
export type Bandwidth = (typeof Bandwidth)[keyof typeof Bandwidth]
