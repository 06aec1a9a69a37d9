/**
 * Contains the German texts for importing sound packs and for explaining why a pack stays silent.
 * The last three keys share the sounds prefix with the object in sounds.ts, which de.ts spreads
 * after this one. A key present in both would therefore lose its text here, so new names need
 * checking against that file.
 */
export const soundPacks = {
  'soundpack.filesMissing':
    'Keine der referenzierten Sounddateien wurde gefunden. Sie müssen im selben Ordner oder Archiv liegen.',
  'soundpack.invalidId': 'Ungültige Soundpack-ID',
  'soundpack.noSounds':
    'Soundpack enthält keine nutzbaren Sound-Zuordnungen. Benenne die Dateien nach ihren Ereignissen, zum Beispiel „user.joined.wav“.',
  'soundpack.noSoundsYet':
    'Ordner erkannt, aber noch keine Sounds. Dateien (.wav) oder settings.ini ergänzen.',
  'soundpack.notAPack': 'Kein gültiges Soundpack (settings.ini, pack.json oder .wav-Dateien fehlen)',
  'soundpack.notFound': 'Soundpack nicht gefunden',
  'soundpack.notSaved':
    'Das Soundpack kann nicht gespeichert werden ({reason}). Prüfe, ob auf der Festplatte noch Platz ist.',
  'soundpack.pathMissing': 'Pfad nicht gefunden',
  'soundpack.unsupported':
    'Dieses Format kann nicht importiert werden. Wähle ein ZIP, settings.ini, pack.json oder eine WAV-Datei.',

  'sounds.nothingInPack': '„{pack}“ hat dafür keinen Sound.',
  'sounds.speakersMuted': 'Deine Lautsprecher sind stumm.',
  'sounds.volumeOff': 'Die Soundpack-Lautstärke steht auf 0 (Einstellungen → Wiedergabe).',
}
