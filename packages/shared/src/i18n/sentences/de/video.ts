export const video = {
  'video.backgroundBusy':
    'Dein Computer ist zu beschäftigt, um dich vom Raum zu unterscheiden. Andere sehen zeitweise nur den Hintergrund.',
  'video.backgroundFailed':
    'Der Hintergrund lässt sich gerade nicht verbergen. Deine Kamera ist deshalb aus. Versuche es noch einmal.',
  'video.backgroundImageFailed': 'Hintergrundbild konnte nicht geladen werden.',
  'video.cameraRefused':
    'Kamera-Stream abgelehnt (fehlende Rechte). Prüfe b_video_screen / b_video_camera und i_video_max_kbps (Limit {limit}).{missing}',
  'video.connectionEnded': 'Die Videoverbindung zum Server ist abgebrochen. Versuche es noch einmal.',
  'video.descriptionFailed': 'SDP-Verarbeitung fehlgeschlagen: {reason}',
  'video.imageTooLarge': 'Für dieses Bild ist kein Platz mehr, das bisherige bleibt. Nimm ein kleineres.',
  'video.imageUnreadable': 'Das Bild lässt sich nicht öffnen. Nimm ein anderes (JPG, PNG oder WebP).',
  'video.limit': '{kbps} kbps',
  'video.limitUnknown': 'unbekannt',
  'video.missingPermission': 'Es fehlt: {permission}.',
  'video.nobodyShares': 'Gerade überträgt niemand etwas.',
  'video.notConfirmed': 'Der Server hat die Videoübertragung nicht bestätigt.',
  'video.screenRefused':
    'Bildschirm-Stream abgelehnt (fehlende Rechte). Prüfe b_video_screen / b_video_camera und i_video_max_kbps (Limit {limit}).{missing}',
  'video.signallingBusy': 'WebRTC-Signalisierung ist beschäftigt. Bitte erneut versuchen.',
  'video.tooManyPictures':
    'Mehr als acht Übertragungen auf einmal kannst du nicht ansehen. Beende zuerst eine davon.',
  'video.unlimited': 'unbegrenzt',
  'video.window': 'Fenster',
  'watchTogether.gone': 'Dieses Video gibt es nicht mehr.',
  'watchTogether.hostLeft': '{name} schaut nicht mehr.',
  'watchTogether.refused': 'Dieses Video lässt sich nur auf der Videoseite selbst abspielen.',
  'watchTogether.unreachable': 'Die Videoseite antwortet nicht. Prüfe deine Internetverbindung.',
}
