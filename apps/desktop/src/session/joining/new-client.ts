import { isNativeAvailable } from '@brondal/native-bridge/load.ts'
import { normalizeAddress } from '@brondal/shared/connect/host-port.ts'
import { resolveProtocolClientVersion } from '../../application/build-stamp.ts'
import { Failure } from '../../i18n/failure.ts'
import { ServerAddressResolver } from '../../protocol/address/resolver.ts'
import { NativeProtocolClient } from '../../protocol/client.ts'
import { parseTomCryptPrivateKey } from '../../protocol/identity/tomcrypt-key.ts'
import { type StoredIdentity, TsIdentity } from '../../protocol/identity/ts-identity.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import { encodeClientBadgesProperty } from '../clients/badges.ts'
import type { LastConnectParams } from '../model/model.ts'
import { getInstallationHwid } from './hwid.ts'
import { protocolLog } from './protocol-log.ts'

/** The protocol client for one connect, which it does not start yet. */
export function newProtocolClient({
  request,
  identity,
  forumIdentity,
  forumBadges = [],
}: Pick<LastConnectParams, 'request' | 'identity' | 'forumIdentity' | 'forumBadges'>): NativeProtocolClient {
  const protocolIdentity = createProtocolIdentity(identity)
  if (!isNativeAvailable()) throw missingNatives()
  const hwid = getInstallationHwid()
  console.info(`[protocol] transport=native hwid=${hwid.slice(0, 8)}…`)
  const options = {
    serverPassword: request.password,
    defaultChannel: request.defaultChannel,
    defaultChannelPassword: hashPassword(request.channelPassword),
    clientVersion: resolveProtocolClientVersion(),
    forumData: forumIdentity?.data,
    forumProof: forumIdentity?.proof,
    forumLoginKey: forumIdentity?.loginKey,
    clientBadges: encodeClientBadgesProperty(forumBadges),
    hwid,
    resolver: new ServerAddressResolver(),
    logger: protocolLog,
  }
  const address = normalizeAddress(request.address)
  return new NativeProtocolClient(protocolIdentity, address, request.nickname, options, identity.privateKey)
}

function createProtocolIdentity({ keyOffset, privateKey }: StoredIdentity): TsIdentity {
  if (keyOffset === undefined) {
    throw new Failure('identity.oldFormat')
  }
  return new TsIdentity(parseTomCryptPrivateKey(privateKey).privateKey, BigInt(keyOffset))
}

function missingNatives(): Failure {
  const script = process.platform === 'win32' ? 'rebuild-natives-clean.ps1' : 'rebuild-natives-linux.sh'
  return new Failure('connection.nativesMissing', { script })
}
