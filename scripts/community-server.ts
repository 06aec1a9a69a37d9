import '@brondal/community-server/main.ts'
