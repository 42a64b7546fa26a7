import { showModal, topPage } from '@/frame'

/**
 * For questions that come up while a request is being prepared. Returns a function that asks the user. If they have
 * gone to another page meanwhile, it doesn't ask and the answer is no: nobody could know there what the question is
 * about.
 */
export function askHere() {
  const page = topPage()
  return async (content: string, nevertheless?: string) =>
    topPage() === page && showModal({ title: '提示', content, nevertheless })
}
