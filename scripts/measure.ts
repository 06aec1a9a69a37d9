import { pathToFileURL } from 'node:url'

// Runs one file of measurements and prints its figures.
type Figure = { name: string; value: number; unit: string; aim?: string }

const { default: measure }: { default: () => Promise<Figure[]> } = await import(
  pathToFileURL(process.argv[2]!).href
)
for (const { name, value, unit, aim } of await measure()) {
  // Nothing has arrived that could be measured.
  if (!Number.isFinite(value)) process.exitCode = 1
  const figure = Math.abs(value) >= 100 ? value.toFixed(0) : value.toPrecision(3)
  console.log(`  ${name}: ${figure} ${unit}${aim ? ` (aim: ${aim})` : ''}`)
}
process.exit()
