const style = `
  body { margin: 0 auto; max-width: 640px; color: #303030; font: 16px/1.7 system-ui, sans-serif; }
  /* The phone lays its back button over the left end. */
  h1 { position: sticky; top: 0; margin: 0; padding: 0 56px; background: #fff; font-size: 18px; line-height: 50px; text-align: center; }
  main { padding: 16px 20px 48px; overflow-wrap: anywhere; }
  h2 { margin: 24px 0 4px; font-size: 18px; }
  p, dd { margin: 0; }`

interface PageParts {
  title: string
  style: string
  content?: string
  script: string
}

export const renderWebsitePage = ({ title, style: ownStyle, content = '', script }: PageParts) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>${style}${ownStyle}</style>
<body>
<h1>${title}</h1>
<main>${content}</main>
<script>${script}</script>
</body>
</html>
`
