import { expect, test } from 'vitest'
import {
  isTeamSpeakFlagSet,
  parseBigIntId,
  parseFloatValue,
  parseInteger,
  parseOptionalChannelId,
  parseTreeBigInt,
  parseTreeNumber,
  parseUnsignedIconId,
} from './values.ts'

test('protocol values are read as far as they say something', () => {
  expect(
    ['7.9', ' -3x', 'x', '', undefined, -2.5, Number.NaN].map((value) => parseInteger(value, 9)),
  ).toEqual([7, -3, 9, 9, 9, -2, 9])
  expect(['0.5', '', 'x'].map((value) => parseFloatValue(value, 1))).toEqual([0.5, 1, 1])
  expect(['-1', '300', '', 'x'].map(parseUnsignedIconId)).toEqual([4294967295, 300, 0, 0])
  expect(['1', ' TRUE ', 'yes', '0', '', undefined].map(isTeamSpeakFlagSet)).toEqual([
    ...[true, true, true],
    ...[false, false, false],
  ])
})

test('an id is a whole number of 64 bits, or none', () => {
  const ids = ['12', '18446744073709551615', '18446744073709551616', '-1', '0x10', ' ', undefined]
  expect(ids.map(parseBigIntId)).toEqual([12n, 18446744073709551615n, 0n, 0n, 0n, 0n, 0n])
  expect(['0', '', null, 12].map(parseOptionalChannelId)).toEqual([0n, undefined, undefined, 12n])
  expect(['ch-12', 'ch-', 'ch-x', 'u-12'].map((id) => parseTreeBigInt(id, 'ch-'))).toEqual([
    ...[12n, undefined],
    ...[undefined, undefined],
  ])
  expect(['u-12', 'u-', 'u-1.5', 'ch-12'].map((id) => parseTreeNumber(id, 'u-'))).toEqual([
    ...[12, undefined],
    ...[undefined, undefined],
  ])
})
