/** What a session asks the native voice engine, which plays its people and sends its microphone. */
export type VoiceEngine = {
  isContinuousTransmit(): boolean
  isClientAudiblyTalking(clientId: number): boolean
  isClientBuffering(clientId: number): boolean
  isClientWhispering(clientId: number): boolean
  /** They stand too far away to be heard, or nobody knows where. */
  isOutOfEarshot(clientId: number): boolean
  /** Whether the engine has a player for the client. */
  hasVoiceClient(clientId: number): boolean
  /** A line for the log when nothing is heard of a client who has been talking since then. */
  describeRxStall(clientId: number, talkingSince: number): string | undefined
}
