/// <reference types="youtube" />

declare global {
  interface Window {
    YT?: typeof YT
    onYouTubeIframeAPIReady?: () => void
  }
}

let loading: Promise<typeof YT> | undefined

/** The site's own script, through which a page talks with the player in its frame. */
export function loadYoutubeApi(address: string): Promise<typeof YT> {
  loading ??= new Promise((resolve, reject) => {
    const script = document.createElement('script')
    window.onYouTubeIframeAPIReady = () => resolve(window.YT!)
    script.onerror = () => {
      script.remove()
      // The next one may find the site again.
      loading = undefined
      reject(new Error('The video site does not answer.'))
    }
    script.src = address
    document.head.append(script)
  })
  return loading
}
