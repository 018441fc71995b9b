/** The address of a file whose name never changes, marked with this build: the browser may cache it for good. */
export function addBuildHash(address: string): string {
  const { build } = document.documentElement.dataset;
  const isDone = !build || address.includes(`v=${build}`) || address.startsWith('data:');
  return isDone ? address : `${address}${address.includes('?') ? '&' : '?'}v=${build}`;
}
