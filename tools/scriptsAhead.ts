import type { Plugin } from 'vite';

const HELPER = '\0vite/preload-helper.js';
const BEFORE_LINK = 'const link = document.createElement("link");';

/**
 * Many browsers remember for as long as the page lives that an `import()` found no script. So the scripts are fetched
 * first, and imported, from the browser's cache, only when all have come: the next try can then succeed. Chromium 156
 * asks again by itself, and is spared the longer way.
 */
export const scriptsAhead: Plugin = {
  name: 'scripts-ahead',
  transform: {
    filter: { id: /vite\/preload-helper\.js$/ },
    handler(code, id) {
      if (id !== HELPER || !code.includes(BEFORE_LINK)) this.error('The helper for import() has changed.');
      return code.replace(
        BEFORE_LINK,
        `if (!isCss && !(Number(/Chrome\\/(\\d+)/.exec(navigator.userAgent)?.[1]) >= 156))
          return fetch(dep.href).then((answer) => {
            if (!answer.ok) throw new Error(\`\${answer.status} for \${dep.href}\`);
            return answer.arrayBuffer();
          });
        ${BEFORE_LINK}`,
      );
    },
  },
};
