import '@brondal/voice-server/main.ts'
