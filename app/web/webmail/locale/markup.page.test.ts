/*
 * Renders a translated text into a real element: the `<b>` tags of the source become elements,
 * while `t_tr` encodes the value `<i>Inbox</i>`, so it shows as letters and creates no `<i>`.
 */
import './english.ts';
import { render } from 'lit-html';
import { expect, test } from 'vitest';
import { asMarkup } from './markup.ts';
import { t_tr } from './translate.ts';

test('a translated text brings its tags into a template, its values stay text', () => {
  const text = t_tr('You are about to move <b>%1</b> [message|messages] from folder <b>%2</b>.', 'movecopyall', {
    t_args: [2, '<i>Inbox</i>'],
    t_pluralityBy: 2,
  });
  const box = document.createElement('p');
  render(asMarkup(text), box);
  expect(box.textContent).toBe('You are about to move 2 messages from folder <i>Inbox</i>.');
  expect(box.querySelectorAll('b')).toHaveLength(2);
  expect(box.querySelector('i')).toBeNull();
});
