/** Why a sound is not played, or nothing recorded. */
export const sounds = {
  'recording.discard': 'Die Aufnahme verwerfen? Sie ist dann verloren.',
  'recording.discardIt': 'Verwerfen',
  'recording.notSaved':
    '„{path}“ lässt sich nicht speichern ({reason}). Die Aufnahme ist noch da: Wähle einen Ordner, in dem du schreiben darfst und genug Platz ist.',
  'sounds.away': 'Away aktiv — kein Soundboard-Senden',
  'sounds.bitDepthUnsupported': 'WAV bit depth nicht unterstützt ({bits})',
  'sounds.channelsUnsupported': 'WAV-Kanäle nicht unterstützt ({channels})',
  'sounds.codecUnsupported': 'WAV-Codec nicht unterstützt (format={code}) — bitte PCM/Float WAV nutzen',
  'sounds.fileMissing': 'Sounddatei nicht gefunden',
  'sounds.fileUnreadable': 'Die Sounddatei lässt sich nicht lesen ({reason})',
  'sounds.formatMissing': 'WAV ohne fmt/data-Chunk',
  'sounds.formatTooShort': 'WAV fmt-Chunk zu kurz',
  'sounds.incomplete': 'Die WAV-Datei ist unvollständig. Speichere oder lade sie noch einmal.',
  'sounds.microphoneMuted': 'Mikrofon stumm — Soundboard sendet nicht',
  'sounds.microphoneNotReady': 'Mikrofon-Capture nicht bereit',
  'sounds.nativeVoiceNotReady': 'Native Voice nicht bereit',
  'sounds.nativeVoiceOff': 'Native Voice nicht aktiv',
  'sounds.notWav': 'Keine gültige WAV-Datei (RIFF/WAVE erwartet)',
  'sounds.pathMissing': 'Soundpfad fehlt',
  'sounds.playbackNotReady': 'Native-Wiedergabe nicht bereit',
  'sounds.playbackUnavailable': 'Native-Soundwiedergabe nicht verfügbar',
  'sounds.recordingFull':
    'Die Aufnahme ist voll: Mehr als 30 Minuten passen nicht hinein. Speichere sie und beginne eine neue.',
  'sounds.recordingUnavailable': 'Native voice unavailable for recording',
  'sounds.sampleRateUnsupported':
    'WAV-Abtastrate nicht unterstützt ({rate} Hz). Möglich sind 8.000 bis 192.000 Hz.',
  'sounds.unplayable': 'Die Datei lässt sich nicht abspielen. Möglich sind WAV, MP3 und Ogg Vorbis.',
}
