import { writeFileSync } from 'node:fs';
import { drawIcons } from '../app/web/ui/icons/draw.ts';

/** Draws the icons of the client's table into their style sheet. */
export default function icons(): void {
  writeFileSync('app/web/ui/icons/icons.css', drawIcons());
}
