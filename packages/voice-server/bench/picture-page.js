// What two pages of Chromium do in pictures.bench.ts: one shares, the other watches. The picture shows when it was drawn.

const WIDTH = 640
const HEIGHT = 360
const FRAMES_PER_SECOND = 60
const BITRATE = 4_000_000
/** The lowest bits of the time, each as a square at the top. */
const BITS = 16
const SQUARE = 16
const LOOK_AT_EACH = 10

const now = () => Math.round(performance.timeOrigin + performance.now())

window.share = async () => {
  const canvas = newCanvas(WIDTH, HEIGHT)
  const drawing = canvas.getContext('2d', { alpha: false })
  const noise = newCanvas(WIDTH / 4, HEIGHT / 4)
  const grains = new ImageData(noise.width, noise.height)
  grains.data.forEach((_, place, data) => {
    data[place] = place % 4 === 3 ? 255 : Math.random() * 255
  })
  noise.getContext('2d').putImageData(grains, 0, 0)

  let count = 0
  setInterval(() => {
    count += 1
    drawing.fillStyle = `hsl(${count % 360} 60% 40%)`
    drawing.fillRect(0, 0, WIDTH, HEIGHT)
    for (let patch = 0; patch < 4; patch += 1) {
      drawing.drawImage(noise, (count * (2 + patch)) % WIDTH, SQUARE + (patch * HEIGHT) / 4)
    }
    const time = now()
    for (let bit = 0; bit < BITS; bit += 1) {
      drawing.fillStyle = Math.floor(time / 2 ** bit) % 2 ? '#fff' : '#000'
      drawing.fillRect(bit * SQUARE, 0, SQUARE, SQUARE)
    }
  }, 1000 / FRAMES_PER_SECOND)

  const [track] = canvas.captureStream(FRAMES_PER_SECOND).getTracks()
  return describe(track, { sendEncodings: [{ maxBitrate: BITRATE, scalabilityMode: 'L1T3' }] })
}

window.watch = () => {
  const video = Object.assign(document.createElement('video'), { autoplay: true, muted: true })
  document.body.append(video)
  const reading = newCanvas(BITS * SQUARE, SQUARE).getContext('2d', { willReadFrequently: true })
  window.shownAt = []
  window.delays = []

  function look() {
    const at = now()
    video.requestVideoFrameCallback(look)
    window.shownAt.push(at)
    // To look at each of them would slow the page down.
    if (window.shownAt.length % LOOK_AT_EACH !== 0) return
    // Chromium may have sent a smaller one.
    reading.drawImage(video, 0, 0, WIDTH, HEIGHT)
    const { data } = reading.getImageData(0, SQUARE / 2, BITS * SQUARE, 1)
    let time = 0
    for (let bit = 0; bit < BITS; bit += 1) if (data[(bit + 0.5) * SQUARE * 4] > 127) time += 2 ** bit
    window.delays.push((at - time) % 2 ** BITS)
  }
  video.requestVideoFrameCallback(look)
  return describe('video', { direction: 'recvonly' }, ({ track }) => {
    video.srcObject = new MediaStream([track])
  })
}

/** Chromium's own number for VP8 is not that of the application's pages. */
window.acceptAnswer = (answer) => {
  const [, type] = /a=rtpmap:(\d+) VP8/.exec(window.connection.localDescription.sdp)
  const sdp = answer.replace(/SAVPF 120/g, `SAVPF ${type}`).replace(/(rtpmap|rtcp-fb):120/g, `$1:${type}`)
  return window.connection.setRemoteDescription({ type: 'answer', sdp })
}

/** What has been seen so far. A freeze is a picture that stays much longer than usual. */
window.countSeen = async () => {
  const reports = [...(await window.connection.getStats()).values()]
  const { framesDecoded, freezeCount } = reports.find(({ type }) => type === 'inbound-rtp')
  return { pictures: framesDecoded, freezes: freezeCount }
}

async function describe(source, settings, ontrack) {
  window.connection = new RTCPeerConnection({ bundlePolicy: 'max-bundle' })
  window.connection.ontrack = ontrack
  window.connection.addTransceiver(source, settings)
  const { type, sdp } = await window.connection.createOffer()
  // The application's pages measure how long a round takes, too.
  const withRounds = sdp.replace(/^a=rtcp-fb:(\d+) nack pli$/gm, '$&\r\na=rtcp-fb:$1 rrtr')
  await window.connection.setLocalDescription({ type, sdp: withRounds })
  return window.connection.localDescription.sdp
}

function newCanvas(width, height) {
  return Object.assign(document.createElement('canvas'), { width, height })
}
