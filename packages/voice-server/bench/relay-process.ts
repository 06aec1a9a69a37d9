import '../src/video/relay-process.ts'

// Tells how much it has worked.
setInterval(() => {
  const { user, system } = process.cpuUsage()
  console.log((user + system) / 1000)
}, 100)
