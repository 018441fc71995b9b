/*
 * Checks that fields take their elements and their listeners on `document` and `window` with them
 * when they are destroyed while focused, dropped down or being edited. Each kind of field is a
 * case of its own: it is made, used and destroyed in a container that stays mounted, once to warm
 * up and then twenty times more. Wrapped listener methods keep a balance for the event names, and
 * the page must end with as many elements as after the warm-up.
 */
import { expect, test } from 'vitest';
import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { Checkbox } from './Checkbox.ts';
import { ComboBox } from './ComboBox.ts';
import { Editor } from './Editor.ts';
import { ExpandDisplayField } from './ExpandDisplayField.ts';
import { FileChooser } from './FileChooser.ts';
import { RadioGroup } from './RadioGroup.ts';
import { TextArea } from './TextArea.ts';
import { TextField } from './TextField.ts';

const choices = [{ value: 'a', text: 'A' }];

test.each<[string, () => Component]>([
  ['text', () => new TextField({ label: 'Text', allowBlank: false })],
  ['area', () => new TextArea({ autoHeight: true })],
  ['box', () => new Checkbox({ boxLabel: 'Box' })],
  ['choice', () => new RadioGroup({ value: 'a', options: choices })],
  ['drop-down', () => new ComboBox({ value: 'a', choices })],
  ['expandable', () => new ExpandDisplayField({ value: 'a\nb\nc\nd\ne' })],
  ['files', () => new FileChooser({ buttonText: 'Files' })],
  ['editor', () => new Editor()],
])('%s leaves nothing behind when it ends in the middle of its use', async (_, make) => {
  const heard = new Map<string, number>();
  const targets = [document, window];
  const native = targets.map((target) => [target.addEventListener, target.removeEventListener] as const);
  // The balance goes by event name alone: three calls to add and two to remove leave 1.
  const count = (name: string, by: number) => heard.set(name, (heard.get(name) ?? 0) + by);
  for (const [n, target] of targets.entries()) {
    target.addEventListener = (...args: unknown[]) => {
      count(String(args[0]), 1);
      Reflect.apply(native[n][0], target, args);
    };
    target.removeEventListener = (...args: unknown[]) => {
      count(String(args[0]), -1);
      Reflect.apply(native[n][1], target, args);
    };
  }
  const outer = new Container().mount(document.body);
  const use = () => {
    const widget = outer.add(make());
    widget.focus();
    if (widget instanceof ComboBox) widget.expand();
    if (widget instanceof Editor) widget.startEdit(outer.el, 'x');
    if (widget instanceof TextField) widget.validate();
    widget.destroy();
  };
  use(); // what is made once for all stays
  const nodes = document.querySelectorAll('*').length;
  heard.clear();
  for (let n = 0; n < 20; n++) use();
  // Work put off to a short timer gets its turn before the page is measured.
  await new Promise((done) => setTimeout(done, 5));
  expect(document.querySelectorAll('*').length).toBe(nodes);
  // Only names out of balance remain in the list, so one listener left behind by each use would
  // show up as a pair of its name and 20.
  expect([...heard].filter(([, left]) => left !== 0)).toEqual([]);
  outer.destroy();
  for (const [n, target] of targets.entries()) {
    [target.addEventListener, target.removeEventListener] = native[n];
  }
});
