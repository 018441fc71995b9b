/** Gives the page the look, mode and accent that its address names. */
export function dress({ searchParams }: URL): void {
  const root = document.documentElement;
  root.dataset.look = searchParams.get('look') ?? 'newer';
  root.dataset.mode =
    searchParams.get('mode') ?? (matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light');
  const accent = searchParams.get('accent');
  if (accent) root.style.setProperty('--accent-base', `#${accent}`);
}
