/** For windows that show no heading, since their frame says the same: people who hear them still find one. */
export function WindowTitle({ children }: { children: string }) {
  return (
    <>
      <title>{children}</title>
      <h1 className="only-heard">{children}</h1>
    </>
  )
}
