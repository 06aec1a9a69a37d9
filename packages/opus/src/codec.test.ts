/*
 * Sends a tone through a real encoder and decoder, reads settings back, and compares the texts of
 * refusals. The first two tests own their codecs through `using`, which frees them when the test
 * ends. The table at the end shares one encoder, one decoder and one packet, made while the file
 * loads, and after each refusal that pair must still carry a frame.
 */
import { expect, test } from 'vitest'
import { DecoderCtl } from './constants.ts'
import { createDecoder } from './decoder.ts'
import { createEncoder } from './encoder.ts'
import { OpusError } from './error.ts'

/**
 * A sine of 440 Hz at 48000 samples a second: 960 samples are 20 ms, or 8.8 waves.
 */
const tone = (samples: number, volume = 0.5) =>
  Float32Array.from({ length: samples }, (_, at) => volume * Math.sin((2 * Math.PI * 440 * at) / 48_000))
/**
 * The root of the mean square. For a sine that is its peak divided by √2, so about 0.35 for a peak
 * of 0.5.
 */
const loudness = (samples: ArrayLike<number>) =>
  Math.sqrt(Array.from(samples).reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)

test('a tone survives the way, and each packet belongs to whoever got it', async () => {
  using encoder = await createEncoder({ channels: 1 })
  using decoder = await createDecoder({ channels: 1 })
  const packets = encoder.encodeFloatFrames(Array(5).fill(tone(960)))
  // A copy to compare with: if packets were views into the encoder's memory, the later calls would
  // overwrite the first one.
  const first = packets[0]!.slice()
  const quiet = Int16Array.from(tone(960, 0.1), (sample) => sample * 32_767)
  packets.push(...encoder.encodeFrames([quiet, quiet, quiet]))
  expect(packets[0]).toEqual(first)

  const frames = decoder.decodeFloatFrames(packets)
  // The last loud frame and the last quiet one are measured, after the codec has had time to
  // settle on each volume. One digit allows a difference of less than 0.05.
  expect(loudness(frames[4]!)).toBeCloseTo(0.5 / Math.SQRT2, 1)
  expect(loudness(frames[7]!)).toBeCloseTo(0.1 / Math.SQRT2, 1)
  // Its frame size is for what is made up: this packet needs room for all that is in it.
  expect(decoder.decode(packets[4]!, { frameSize: 120 })).toHaveLength(960)
  // Without a size, 20 ms are made up, which is 960 samples at 48000 Hz.
  expect([decoder.decodePacketLoss().length, decoder.decodePacketLossFloat(240).length]).toEqual([960, 240])
  expect(decoder.decode(packets[5]!, { decodeFec: true })).toHaveLength(960)
})

test('libopus learns what was chosen, and says why it refuses', async () => {
  using encoder = await createEncoder({ bitrate: 32_000, vbr: false, maxBandwidth: 1103 })
  using decoder = await createDecoder()
  expect([encoder.getBitrate(), encoder.getLookahead(), encoder.getInDtx()]).toEqual([32_000, 312, false])
  encoder.setBitrate('max')
  const most = encoder.getBitrate()
  encoder.setBitrate('auto')
  // How high either goes is up to libopus, so the two are compared with each other and not with
  // fixed numbers.
  expect(most).toBeGreaterThan(encoder.getBitrate())
  decoder.decoderCtl(DecoderCtl.SetGain, 256)

  const refusal = { code: -1, codeName: 'BadArg', operation: 'encoderCtl' }
  // 4036 is among the permitted requests, so the value 99 gets as far as libopus, which refuses
  // it.
  expect(() => encoder.encoderCtl(4036, 99)).toThrow(
    expect.objectContaining({ ...refusal, message: 'libopus encoderCtl failed (-1): invalid argument' }),
  )
  // The packet is not empty, so it passes the decoder's own checks and the refusal comes from
  // libopus.
  expect(() => decoder.decode(new Uint8Array([3, 0]))).toThrow(OpusError)
  // The cast gets 1 past the compiler; the error then comes from creating the encoder. The sample
  // rate in the next line is stopped earlier, by a check with a text of its own.
  await expect(createEncoder({ application: 1 as 2048 })).rejects.toThrow('libopus createEncoder failed (-1)')
  await expect(createEncoder({ sampleRate: 44_100 })).rejects.toThrow('sampleRate must be 8000,')
})

const encoder = await createEncoder({ channels: 1 })
const decoder = await createDecoder({ channels: 1 })
const gone = await createEncoder()
gone.free()
// Freeing twice must do no harm.
gone.free()
const packet = encoder.encodeFloat(tone(960))

test.each([
  {
    what: 'a packet of 120 ms',
    act: () => encoder.encodeFloat(tone(5760), { frameSize: 5760 }),
    says: 'frameSize must be one of 120, 240, 480, 960, 1920, 2880 samples at 48000 Hz',
  },
  {
    what: 'half a sample',
    act: () => encoder.encode(new Uint8Array(1918)),
    says: 'PCM frame has 1918 bytes; expected 1920 for 960 samples and 1 channel(s)',
  },
  {
    what: 'two channels instead of one',
    act: () => encoder.encodeFloat(tone(1920)),
    says: 'Float32 PCM frame has 1920 samples; expected 960 for 960 samples and 1 channel(s)',
  },
  {
    what: 'a bitrate of 1.5',
    act: () => encoder.setBitrate(1.5),
    says: 'bitrate must be a positive integer',
  },
  {
    what: 'a complexity of 11',
    act: () => encoder.setComplexity(11),
    says: 'complexity must be an integer from 0 to 10',
  },
  {
    what: 'a request for decoders',
    act: () => encoder.encoderCtl(DecoderCtl.SetGain, 1),
    says: 'encoderCtl only supports integer setter requests',
  },
  {
    what: 'a loss of odd length',
    act: () => decoder.decodePacketLoss(100),
    says: 'frameSize must be a multiple of 120 samples from 120 to 5760 at 48000 Hz',
  },
  {
    what: 'an empty packet',
    act: () => decoder.decode(new Uint8Array()),
    says: 'packet must not be empty; use null or decodePacketLoss() for PLC',
  },
  {
    what: 'a repair without a packet',
    act: () => decoder.decode(null, { decodeFec: true }),
    says: 'decodeFec requires a packet',
  },
  {
    what: 'too little room',
    act: () => decoder.decode(packet, { maxFrameSize: 0 }),
    says: 'maxFrameSize must be an integer from 1 to 5760 samples at 48000 Hz',
  },
  { what: 'anything once it is freed', act: () => gone.encode(tone(1)), says: 'OpusEncoder has been freed' },
])('$what is refused before libopus gets it, and nothing breaks', ({ act, says }) => {
  // The freed encoder gets a frame of a wrong size too, yet must say that it is freed: that is
  // looked at first.
  expect(act).toThrow(new RangeError(says))
  expect(decoder.decode(encoder.encodeFloat(tone(960)))).toHaveLength(960)
})
