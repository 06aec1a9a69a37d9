export const voice = {
  'voice.deviceNotOpened':
    '„{device}“ lässt sich nicht öffnen ({reason}). Es bleibt beim bisherigen Gerät. Beende, was es sonst noch benutzt, oder wähle ein anderes.',
  'voice.devicesMissing':
    'Du hörst niemanden, und niemand hört dich: Es ist kein Audiogerät da. Sobald du eins hast, geht es weiter.',
  'voice.level': 'Pegel',
  'voice.mayNotTalk':
    'Niemand hört dich: In diesem Channel darfst du nicht sprechen. Im Menü „{menu}“ kannst du darum bitten.',
  'voice.mayTalk':
    'Du darfst in diesem Channel jetzt sprechen: Wer darin ist, kann dich hören, wenn dein Mikrofon an ist.',
  'voice.microphoneBack': 'Auf „{server}“ ist dein Mikrofon jetzt wieder an.',
  'voice.microphoneIs': 'Dein Mikrofon ist jetzt „{device}“.',
  'voice.microphoneMissing':
    'Niemand hört dich: Es ist kein Mikrofon da, oder ein anderes Programm benutzt es. Sobald du es hast, geht es weiter.',
  'voice.microphoneNotOpened':
    'Das Mikrofon lässt sich nicht öffnen. Schließe eins an, oder beende, was es sonst noch benutzt.',
  'voice.microphoneNotTested':
    '„{device}“ lässt sich nicht testen ({reason}). Vielleicht benutzt es gerade ein anderes Programm.',
  'voice.microphoneSilent':
    'Niemand hört dich: „{device}“ liefert nur Stille. Schalte es ein, schließ es neu an, oder wähle ein anderes Mikrofon.',
  'voice.modeNeedsApply': 'Ein Gerät wirkt sofort, ein Modus mit „{button}“. Dabei startet das Audio neu.',
  'voice.pushToTalkHint': 'Zum Sprechen Taste halten. Auf diesem System wirkt sie nur im Hauptfenster.',
  'voice.recordedAlways': 'Dein Mikrofon wird die ganze Zeit aufgenommen, auch wenn dich sonst niemand hört.',
  'voice.speakersAre': 'Du hörst jetzt über „{device}“.',
  'voice.speakersMissing':
    'Du hörst niemanden: Es sind weder Lautsprecher noch Kopfhörer da. Sobald du welche hast, geht es weiter.',
  'voice.unnamedInput': 'Mikrofon {number}',
  'voice.unnamedOutput': 'Ausgabe {number}',
}
