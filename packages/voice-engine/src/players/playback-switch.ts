/** For trying things out: all sounds of the application are heard, and no voices. */
export const isVoicePlaybackOff = () => /^(1|tr)/.test(process.env.QUORV_DISABLE_VOICE_PLAYBACK ?? '')
