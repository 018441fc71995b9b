/*
 * Lays out the chat page: one checkbox for the chat and, depending on it, one for its sound. The
 * form holds both fields, while the section only arranges them. Switching the chat off disables
 * the sound setting, which keeps its value.
 */
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { dependent, Section } from '../sections.ts';

/**
 * Ticked until a load puts the stored values in.
 */
const box = (itemId: string, boxLabel: string) => new Checkbox({ itemId, boxLabel, cls: 'settingsItem', value: true });

/** The page that switches the chat and its sound on and off. */
export class Chat extends SettingsPanel {
  static override readonly alias: string = 'settingsChat';
  static override readonly cls: string = 'chat';

  override readonly form = this.own(
    new Form({
      isChatEnabled: box('isChatEnabled', tr('Enable chat in Halvern Quorvel® Client', 'settings')),
      isSoundEnabled: box('isSoundEnabled', tr('Use sound for new chat message', 'settings')),
    }),
  );
  readonly chatSettingItems = dependent([this.form.fields.isSoundEnabled], { itemId: 'chatSettingItems' });

  constructor() {
    super({ title: tr('Chat', 'settings') });
    const { isChatEnabled } = this.form.fields;
    // Without this the sound could still be changed while the chat is off.
    isChatEnabled.on('change', (_, isOn) => this.chatSettingItems.setDisabled(!isOn));
    this.setItems([new Section('', [isChatEnabled, this.chatSettingItems])]);
  }
}

declare global {
  interface ComponentAliases {
    settingsChat: Chat;
  }
}
