import { promisify } from 'node:util'
import koffi from 'koffi'

/** An address in the library's memory. */
export type Address = bigint

const library = koffi.load('libasound.so.2')

/** What we use of ALSA's library, by its own names. Counts are in frames; what is negative is an error. */
export const snd = {
  pcm_open: promisify(
    library.func('int snd_pcm_open(_Out_ void **pcm, const char *name, int direction, int mode)').async,
  ),
  pcm_set_params: promisify(
    library.func(
      'int snd_pcm_set_params(void *pcm, int format, int access, unsigned int channels, unsigned int rate, int mayResample, unsigned int latencyUs)',
    ).async,
  ),
  pcm_start: library.func('int snd_pcm_start(void *pcm)'),
  pcm_wait: library.func('int snd_pcm_wait(void *pcm, int timeoutMs)'),
  pcm_avail_update: library.func('long snd_pcm_avail_update(void *pcm)'),
  pcm_readi: library.func('long snd_pcm_readi(void *pcm, void *samples, unsigned long frames)'),
  pcm_writei: library.func('long snd_pcm_writei(void *pcm, void *samples, unsigned long frames)'),
  pcm_recover: library.func('int snd_pcm_recover(void *pcm, int error, int isSilent)'),
  pcm_close: library.func('int snd_pcm_close(void *pcm)'),
  strerror: library.func('const char *snd_strerror(int error)'),
}
