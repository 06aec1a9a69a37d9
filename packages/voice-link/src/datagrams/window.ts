/** Answers whether a number comes for the first time. One that is far behind the highest may have come before. */
export function createWindow(size = 1024): (number: number) => boolean {
  const known = new Float64Array(size).fill(-1)
  let highest = -1
  return (number) => {
    const place = number % size
    if (number <= highest - size || known[place] === number) return false
    known[place] = number
    highest = Math.max(highest, number)
    return true
  }
}
