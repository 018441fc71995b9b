// For settings pages that other modules bring. Import it from the page's own, lazily loaded files only.
export { dependent, Section } from './sections.ts';
