import { escapeHtml } from '#/core/html'

type BranchCardContent = { logo: string; pharmacy: string; branch: string; code: string }

/** A small card to put up in the branch. */
export function renderBranchCard({ logo, pharmacy, branch, code }: BranchCardContent): string {
  return `<!doctype html>
<html lang="uz">
<head>
<meta charset="UTF-8">
<title>QR — ${escapeHtml(branch)}</title>
<style>
  body { margin: 0 auto; padding: 16px; width: 320px; box-sizing: border-box; background: #fff; color: #000; font: 15px/1.4 system-ui, sans-serif }
  main { padding: 20px 12px; border: 2px solid #111; border-radius: 16px; text-align: center; overflow-wrap: anywhere }
  p { margin: 8px 0 }
</style>
</head>
<body>
<main>
<img src="${escapeHtml(logo)}" alt="" width="56">
<p><b>${escapeHtml(pharmacy.toUpperCase())}</b></p>
<p>${escapeHtml(branch)}</p>
<img src="${escapeHtml(code)}" alt="" width="240" height="240">
<p>Fikringiz biz uchun muhim ❤️</p>
</main>
</body>
</html>`
}
