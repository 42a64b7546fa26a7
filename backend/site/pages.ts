/**
 * Wraps markup in a shared HTML frame and builds two constant pages from it when the module loads.
 * The body goes in unescaped. The agreement page picks its text in the browser:
 * `#/privacyAgreement` without its first two characters is the key, and an empty hash shows the
 * user agreement.
 */
const page = (body: string) => `<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>Tallora</title>
<style>body{font:15px/1.7 sans-serif;margin:0;padding:20px;color:#1c2230}h1{font-size:19px}a{color:#3373fe}</style>${body}`

/** Replaces the site that hosts the agreements. */
export const agreementPage = page(`<article></article><script>
const texts = {
  userAgreement: ['用户协议', '这是演示环境的用户协议。正式环境显示协议主机上的文本。', 'privacyAgreement', '隐私政策'],
  privacyAgreement: ['隐私政策', '这是演示环境的隐私政策。正式环境显示协议主机上的文本。', 'userAgreement', '用户协议'],
}
onhashchange = () => {
  const [title, text, other, otherTitle] = texts[location.hash.slice(2)] ?? texts.userAgreement
  document.querySelector('article').innerHTML =
    '<h1>' + title + '</h1><p>' + text + '</p><a href="#/' + other + '">查看《' + otherTitle + '》</a>'
}
onhashchange()
</script>`)

/** Replaces the merchants' back office. */
export const merchantPage = page('<h1>商家后台</h1><p>演示环境没有商家后台。</p>')
