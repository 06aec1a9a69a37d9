/** Where a picture lies that a page shows. Undefined without one. */
export const webAddressOf = (image: HTMLImageElement | null | undefined): string | undefined =>
  image?.src ? (new URL(image.src).searchParams.get('url') ?? undefined) : undefined
