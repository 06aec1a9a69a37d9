import type { NotificationEnd, SystemNotification } from '../page-messages.ts'

/**
 * Runs among the page's own scripts, and has the system show their notifications: Chromium would add its own name, our
 * address and a button for its settings. Of what they hear, there is the click.
 */
export function replaceNotifications() {
  window.Notification = new Proxy(Notification, {
    construct(ofChromium, [title, options = {}]: [string, NotificationOptions?]) {
      const notification = new EventTarget()
      const tellOfClick = () => notification.dispatchEvent(new Event('click'))
      const follow = (end: NotificationEnd) => {
        if (end === 'clicked') tellOfClick()
        if (end === 'impossible') new ofChromium(title, options).addEventListener('click', tellOfClick)
      }
      show(String(title), options)
        .then(follow)
        .catch(() => {})
      return notification
    },
  })

  type Published = { systemNotifications: { show(one: SystemNotification): Promise<NotificationEnd> } }

  async function show(title: string, { body = '', tag = '', icon }: NotificationOptions) {
    const image = icon ? await pixelsOf(icon).catch(() => undefined) : undefined
    const { systemNotifications } = window as unknown as Published
    return systemNotifications.show({ title, text: body, name: tag, image })
  }

  async function pixelsOf(address: string): Promise<SystemNotification['image']> {
    const image = await createImageBitmap(await (await fetch(address)).blob())
    const { width, height } = image
    const canvas = new OffscreenCanvas(width, height).getContext('2d')!
    canvas.drawImage(image, 0, 0)
    return { width, height, rgba: new Uint8Array(canvas.getImageData(0, 0, width, height).data) }
  }
}
