import { cleanHtml } from './clean-html';

import { describe, expect, test } from 'vitest';

describe('cleanHtml', () => {
  test.each([
    ['script', '<p>a</p><script>attack()</script>', '<p>a</p>'],
    ['event handler', '<img src="a.png" onerror="attack()">', '<img src="a.png">'],
    ['script address', '<a href="javascript:attack()">a</a>', '<a>a</a>'],
    ['hidden script address', '<a href="java\tscript&#58;attack()">a</a>', '<a>a</a>'],
    ['page as an address', '<a href="data:text/html,<script>attack()</script>">a</a>', '<a>a</a>'],
    ['frame', '<iframe srcdoc="<script>attack()</script>"></iframe>b', 'b'],
    ['script in a drawing', '<svg><script>attack()</script></svg>b', 'b'],
    ['script behind a comment', '<!--><img src=x onerror=attack()>-->', '<img src="x">--&gt;'],
    ['script behind mixed markup', '<math><mtext><table><mglyph><style><img src onerror=attack()>', ''],
    ['form that sends elsewhere', '<form action="https://x.example"><input name="a"></form>', '<input name="a">'],
    ['button that sends elsewhere', '<button formaction="https://x.example">a</button>', '<button>a</button>'],
    ['head of a whole document', '<html><head><title>t</title></head><body><p>a</p></body></html>', '<p>a</p>'],
    ['rules for the whole page', '<p>a</p><style>body{display:none}</style>', '<p>a</p>'],
    ["the application's own shapes", '<p class="cdk-overlay-container case barre">a</p>', '<p class="case">a</p>'],
    ['field for a password', '<input type="PassWord"><input type="text">', '<input type="text">'],
    [
      'page above the page',
      '<button popovertarget="a">a</button><p id="a" popover>b',
      '<button>a</button><p id="a">b</p>',
    ],
    ['its command', '<button commandfor="a" command="show-modal">a</button>', '<button>a</button>'],
    ['redirection', '<meta http-equiv="refresh" content="0;url=https://x.example"><base href="//x.example">b', 'b'],
  ])('removes: %s', async (_name, html, clean) => {
    expect(await cleanHtml(html)).toBe(clean);
  });

  test.each([
    '<div id="adhesion-checkbox" class="d-none" data-operation="12" style="color: red;">a</div>',
    '<a href="#/operations?x=1" class="rolfinsso">a</a><a href="tel:0199001001">b</a><a href="https://[">c</a>',
    '<img src="data:image/png;base64,AAAA" alt="">',
    '<label for="a">a</label><input type="checkbox" id="a"><button disabled="">b</button>',
    '<video-js data-account="1" data-player="2"></video-js><video controls=""></video>',
    '<a href="https://x.example" target="_blank" rel="external">a</a>',
  ])('keeps %s', async (html) => {
    expect(await cleanHtml(html)).toBe(html);
  });

  test.each([
    '<map name="m"><area shape="default" href="https://x.example"></map>',
    '<a href="https://x.example">',
    '<a href="/pdf/a.pdf" target="_self">',
    '<a href="//x" rel="noopener">',
  ])('another page opens beside this one and learns nothing of it: %s', async (link) => {
    const html = await cleanHtml(link);
    expect(html).toContain('target="_blank"');
    expect(html).toContain('rel="noreferrer"');
  });
});
