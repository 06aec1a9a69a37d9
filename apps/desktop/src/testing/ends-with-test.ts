// Loaded into an application that a test starts. The channel to the test closes however that ends, also when it is killed
// or has not got as far as closing the application. Chromium goes with its application, and it is no crash.
process.on('disconnect', () => process.exit(1))
process.channel?.unref()
