/** Why something did not work: what happened, and what people can do about it. */
export const failures = {
  'bookmarks.invalidFile': 'Ungültiges Favoriten-Format',
  'bookmarks.noneInFile': 'Keine gültigen Favoriten gefunden',
  'bookmarks.unnamed': 'Favorit',
  'bookmarks.unreadable':
    'Deine Favoriten lassen sich nicht mehr lesen, darum beginnt ihre Liste von vorn. Hast du sie exportiert, dann importiere sie wieder. Die beschädigte Datei liegt noch in {folder}.',
  'changelog.missing': 'ChangeLog wurde nicht gefunden.',

  'commandError.avatarLimit': '{size} ({bytes} Bytes)',
  'commandError.avatarTooLarge':
    'Avatar-Upload abgelehnt: {permission} (Limit {limit}). Der Wert ist in Bytes — für 1 MiB z.B. 1048576 setzen, oder -1 für unbegrenzt.',
  'commandError.avatarUnlimited': 'unbegrenzt (-1)',
  'commandError.line': 'Fehler ({id}): {reason}',
  'commandError.permissionMissing':
    'Unzureichende Client-Berechtigungen. Fehlende Berechtigung: {permission}',
  'commandError.timeout':
    'Der Server hat nicht rechtzeitig geantwortet ({command}). Versuche es noch einmal.',
  'commandError.tooLong': 'Das ist zu viel Text auf einmal. Kürze ihn und versuche es noch einmal.',
  'commandError.unknown': 'Unbekannter Fehler',

  'connectFailure.alreadyConnected':
    'Server lehnt die Verbindung ab: diese Identität ist bereits verbunden. Trenne die andere Sitzung oder warte kurz und versuche es erneut.',
  'connectFailure.code': 'Verbindungsfehler {code}',
  'connectFailure.handshake': 'Handshake fehlgeschlagen{reason}',
  'connectFailure.hungUp':
    'Der Server hat die Verbindung während der Anmeldung beendet. Versuche es später noch einmal.',
  'connectFailure.identityRefused': 'Server konnte die Identität nicht validieren',
  'connectFailure.invalidPort': 'Den Port {port} gibt es nicht. Möglich sind 1 bis 65535.',
  'connectFailure.levelNeeded': 'Server verlangt Identitäts-Sicherheitslevel {level}',
  'connectFailure.noAddress':
    'Das ist keine Serveradresse. Gib einen Namen oder eine IP-Adresse an, mit Port zum Beispiel „voice.example.com:9987“.',
  'connectFailure.noChallenge': 'Der Server hat nicht gesagt, womit die Identität sich ausweisen soll',
  'connectFailure.noServer':
    'Unter {address} läuft kein Server. Prüfe Adresse und Port oder versuche es später noch einmal.',
  'connectFailure.noVoiceServer': 'Unter {address} antwortet kein Voice-Server. Prüfe Adresse und Port.',
  'connectFailure.proof': 'Identitätsnachweis fehlgeschlagen{reason}',
  'connectFailure.superseded': 'Verbindung abgebrochen',
  'connectFailure.timeout':
    'Verbindung abgebrochen (Timeout). Server antwortet nicht oder Handshake fehlgeschlagen. Prüfe Adresse und Port oder versuche es später noch einmal.',
  'connectFailure.tooEarly': 'Handshake unvollständig (clientinit zu früh). Bitte erneut verbinden.',
  'connectFailure.tooManyClones':
    'Server lehnt die Verbindung ab: zu viele parallele Verbindungen (max clones)',
  'connectFailure.tooManyFromHardware':
    'Server lehnt die Verbindung ab: zu viele Clients von dieser Hardware-ID (max clones)',
  'connectFailure.unknownHost':
    'Der Name „{host}“ ist nicht zu finden. Prüfe die Schreibweise und deine Internetverbindung.',
  'connectFailure.unreachable':
    '{address} ist nicht erreichbar. Prüfe die Adresse und deine Internetverbindung.',

  'connectionEnd.lost': 'Der Server ist nicht mehr erreichbar.',
  'connectionEnd.tooMuch': 'Der Server hat mehr gemeldet, als in den Speicher passt.',
  'connectionEnd.tooSlow': 'Die Leitung zum Server ist zu langsam.',
  'connectionEnd.unreadable': 'Der Server hat etwas gesendet, das nicht zu lesen ist.',

  'files.invalidWrite': 'Ungültige Schreibanfrage',
  'fileTransfer.incomplete':
    'Die Dateiübertragung ist abgebrochen ({received} von {size}). Versuche es noch einmal.',
  'fileTransfer.noHost': 'Kein File-Transfer-Host verfügbar',
  'fileTransfer.timeout': 'Die Dateiübertragung steht seit 30 Sekunden still. Versuche es noch einmal.',

  'forumRefusal.expired': 'Forum-Identität abgelaufen. Bitte erneut im Forum einloggen.',
  'forumRefusal.handshake': 'Server akzeptiert die Forum-Identität nicht (ungültiger Handshake)',
  'forumRefusal.other': 'Server akzeptiert die Forum-Identität nicht (id={id})',
  'forumRefusal.plain': 'Server akzeptiert die Forum-Identität nicht',
  'forumRefusal.proof':
    'Server akzeptiert die Forum-Identität nicht (Signaturprüfung fehlgeschlagen — Server-Key ≠ Brondal-Forum-Key?)',
  'forumRefusal.silence':
    'Server akzeptiert die Forum-Identität nicht (keine Antwort auf Forum-Handshake — oft fremder RizAreze-Forum-Key oder Timeout)',
  'forumRefusal.unsupported':
    'Server akzeptiert die Forum-Identität nicht (Forum-Auth auf diesem Server nicht unterstützt / anderer Forum-Key)',

  'natives.notLoaded': 'Das Verbindungsmodul lässt sich nicht laden: {reason}',
  'natives.sharedLibraryMissing':
    '{reason} (fehlende Shared-Lib neben den Natives: libwebrtc-audio-processing-1.so.3 / libabsl_*.so — AppImage neu bauen oder Paket libwebrtc-audio-processing-1-3 installieren)',
  'natives.windowsRuntimeMissing':
    '{reason} (fehlende MSVC-Laufzeit: vcruntime140.dll / msvcp140.dll neben den Natives)',

  'serverError.banEnds': 'noch {time}',
  'serverError.banStays': 'auf Dauer',
  'serverError.banned': 'Du bist von diesem Server gebannt{details}',
  'serverError.botStays':
    'Music-Bots lassen sich nicht kicken oder bannen. Lösche den Bot, wenn er gehen soll.',
  'serverError.channelNameInUse': 'Diesen Channel-Namen gibt es schon. Wähle einen anderen.',
  'serverError.channelNeedsPassword': 'Du darfst nur Channels mit Passwort anlegen',
  'serverError.channelNotEmpty': 'Der Channel ist nicht leer',
  'serverError.clientIsHere': 'Diese Person ist gerade auf dem Server',
  'serverError.defaultChannelMustBePermanent': 'Der Standard-Channel muss permanent sein und ohne Passwort',
  'serverError.defaultChannelStays': 'Der Standard-Channel lässt sich nicht löschen',
  'serverError.duplicateEntry': 'Das gibt es schon',
  'serverError.emptyResult': 'Keine Einträge',
  'serverError.fileExists': 'Eine Datei mit diesem Namen gibt es schon',
  'serverError.fileOfAnother': 'Gib deiner Datei einen anderen Namen: Diese hat jemand anders hochgeladen',
  'serverError.floodBanned': 'Du bist gebannt, weil zu viel auf einmal kam{details}',
  'serverError.flooding': 'Das war zu viel auf einmal. Warte einen Moment.',
  'serverError.forumUnsupported': 'Der Server kennt keine Forum-Identitäten',
  'serverError.groupIsNoCopy': 'In diese Gruppe wird nichts kopiert: Alle Administratoren verlören Rechte',
  'serverError.groupStays': 'Diese Gruppe wird gebraucht und bleibt',
  'serverError.ignoresBans':
    'Diese Person darf Banns ignorieren und käme gleich wieder. Nimm ihr zuerst dieses Recht.',
  'serverError.internal': 'Interner Fehler des Servers',
  'serverError.invalidHandshake': 'Ungültiger Handshake',
  'serverError.invalidParameter': 'Ungültige Angabe{details}',
  'serverError.keyOfOwner':
    'Wer diesen Berechtigungsschlüssel liest, kann Administrator werden. Gib ihn unter Rechte → Berechtigungsschlüssel benutzen ein.',
  'serverError.lastAdministrator': 'Das ist der letzte Administrator. Ernenne zuerst einen anderen.',
  'serverError.mustStay': 'Du darfst diesen Channel nicht verlassen',
  'serverError.nicknameInUse': 'Diesen Nickname hat schon jemand. Wähle einen anderen.',
  'serverError.nicknameMistakable':
    'Dieser Nickname lässt sich wie der von jemand anderem lesen, den der Server kennt. Wähle einen anderen, oder schreibe ihn mit gängigeren Buchstaben.',
  'serverError.noModifications': 'Es hat sich nichts geändert',
  'serverError.noRoomLeft': 'Dafür ist gerade kein Platz mehr',
  'serverError.noSuchBan': 'Diesen Ban gibt es nicht mehr',
  'serverError.noSuchBot': 'Diesen Music-Bot gibt es nicht mehr',
  'serverError.noSuchChannel': 'Diesen Channel gibt es nicht mehr',
  'serverError.noSuchClient': 'Diese Person ist nicht auf dem Server',
  'serverError.noSuchComplaint': 'Diese Beschwerde gibt es nicht mehr',
  'serverError.noSuchFile': 'Datei nicht gefunden',
  'serverError.noSuchGroup': 'Diese Gruppe gibt es nicht mehr',
  'serverError.noSuchMessage': 'Diese Nachricht gibt es nicht mehr',
  'serverError.noSuchPassword': 'Dieses temporäre Passwort gibt es nicht mehr',
  'serverError.noSuchPerson': 'Der Server kennt diese Person nicht mehr',
  'serverError.noSuchPlaylist': 'Diese Playlist gibt es nicht mehr',
  'serverError.noSuchQueryLogin': 'Diesen Query-Login gibt es nicht mehr',
  'serverError.alwaysEncrypted': 'Dieser Server verschlüsselt Sprache immer',
  'serverError.noSuchSong': 'Dieser Titel ist nicht mehr in der Playlist',
  'serverError.noWhisperTargets': 'Niemand hört das Flüstern',
  'serverError.notEnoughSpace': 'Der Server hat keinen Platz mehr für Dateien',
  'serverError.notLoggedIn': 'Du bist auf dem Server nicht angemeldet',
  'serverError.other': 'Serverfehler {id}',
  'serverError.playlistFull': 'Für einen weiteren Titel ist kein Platz. Entferne erst einen.',
  'serverError.playlistOfBot': 'Diese Playlist gehört zu einem Music-Bot und geht erst mit ihm',
  'serverError.queryLoginExists': 'Diesen Query-Login gibt es schon',
  'serverError.quotaUsedUp': 'Das ist mehr, als dein Kontingent für diesen Monat noch hergibt',
  'serverError.serverFull': 'Der Server ist voll. Versuche es später noch einmal.',
  'serverError.shareUsedUp':
    'Für deine Dateien hat dieser Server keinen Platz mehr. Administratoren können welchen schaffen.',
  'serverError.songAddressForbidden': 'Der Server spielt nichts aus seinem eigenen Netz',
  'serverError.songIsPage':
    'Unter dieser Adresse steht eine Webseite. Gib die Adresse einer MP3-Datei oder eines MP3-Streams an.',
  'serverError.songUnplayable': 'Das lässt sich nicht abspielen. Music-Bots spielen MP3.',
  'serverError.songUnreachable':
    'Der Server findet unter dieser Adresse nichts{details}. Prüfe, ob sie stimmt.',
  'serverError.textTooLong': 'Der Text ist zu lang{details}',
  'serverError.tooManyBots': 'Der Server hat keinen Platz für weitere Music-Bots',
  'serverError.tooManyPlaylists': 'Der Server hat keinen Platz für weitere Playlists',
  'serverError.unknownCommand': 'Der Server kennt diesen Befehl nicht',
  'serverError.wrongPrivilegeKey': 'Der Privilege Key ist ungültig',
  'serverError.wrongProof': 'Der Identitätsnachweis passt nicht',
  'serverError.wrongServerPassword': 'Das Server-Passwort fehlt oder ist falsch. Gib es beim Verbinden an.',

  'settings.notSaved':
    'Das gilt nur, bis das Programm endet, denn es lässt sich nicht speichern ({reason}). Prüfe, ob auf dem Datenträger noch Platz ist.',

  'system.diskFaulty': 'der Datenträger hat einen Fehler',
  'system.diskFull': 'der Datenträger ist voll',
  'system.failed': 'Das hat nicht geklappt ({reason}).',
  'system.inUse': 'ein anderes Programm benutzt es gerade',
  'system.missing': 'eine Datei oder ein Ordner fehlt',
  'system.noAccess': 'dort fehlt die Berechtigung',
}
