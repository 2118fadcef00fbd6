import shareImg from '@/assets/share.png'
import { callDirect, offersDirect } from '../phone/phoneModel.ts'
import { sessionFlags } from '../state/storage.ts'

/** Hands the picture that stands beside shared links to the shell, once a run. */
export async function handOverSharePicture(): Promise<void> {
  if (sessionFlags.get('shareImageBase64InitDone') === 'true') return
  sessionFlags.set('shareImageBase64InitDone', 'true')
  if (!offersDirect('saveShareImage')) return

  const response = await fetch(shareImg)
  if (response.status !== 200) return
  const reader = new FileReader()
  reader.addEventListener('load', () => callDirect('saveShareImage', { data: String(reader.result) }))
  reader.readAsDataURL(await response.blob())
}
