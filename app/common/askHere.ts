import { showModal, topPage } from '@/frame'

/**
 * For questions that come up while a request is being prepared. What it returns asks the user, and counts as a no when
 * they have gone to another page meanwhile: nobody could know there what the question is about.
 */
export function askHere() {
  const page = topPage()
  return async (content: string, confirmText?: string) =>
    topPage() === page && showModal({ title: '提示', content, confirmText })
}
