/** The elements that the sanitizers keep. */
export const ALLOWED_ELEMENTS: ReadonlySet<string> = new Set(
  [
    'blockquote center dir div dl fieldset form h1 h2 h3 h4 h5 h6 hr isindex ol p pre table ul',
    'a abbr acronym address area b bdo big br caption cite code col colgroup dd dfn em i img label legend li map q',
    'small span strong strike s sub sup tbody td tfoot th thead tr tt u font',
  ].flatMap((names) => names.split(' ')),
);

/** Some layouts crash browsers from 300 levels on; long threads of answers stay below this. */
export const MAX_DEPTH = 200;
