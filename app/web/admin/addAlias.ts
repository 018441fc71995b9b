/*
 * Asks for one new mail alias and hands it to whoever opened the dialog. The opener passes a
 * callback through `t_applyParams`; OK calls it with the alias and then hides the dialog. One
 * dialog object can serve several openers, since each call replaces the callback and the form is
 * reset on close.
 */
import { plainSigns } from '../ui/inputMethods.ts';
import type { T_Dialog } from '../weblib/int/lib/wrapper/Dialog.ts';
import type { T_Form } from '../weblib/int/lib/wrapper/Form.ts';
import type { AdminGlobals } from './administration.ts';

/** How the opener gets the new alias. */
interface AliasCallback {
  t_function(aliases: string[], isNew: boolean): void;
  t_scope?: object;
}

/**
 * `t_callback` is unset until the first `t_applyParams`, hence the optional call in the OK
 * handler.
 */
type AliasDialog = T_Dialog & { t_form: T_Form; t_callback?: AliasCallback };

declare const dedov: AdminGlobals;
const { lib, wam } = dedov;
const { t_tr } = lib;

const addAlias = {
  t_init(objectName: string): AliasDialog {
    const form = new lib.T_Form(`${objectName}_t_form`, {
      t_labelWidth: 70,
      t_items: [
        {
          t_id: 'alias',
          t_caption: t_tr('New Alias:', 'newAliasEditor'),
          t_maxLength: 67,
          t_validator: { t_functionName: 't_aliasName', t_allowBlank: false },
        },
      ],
    });
    const dialog: AliasDialog = new lib.T_Dialog(objectName, {
      t_width: 270,
      t_height: 118,
      t_title: t_tr('Add Alias', 'mailAddressEdit'),
      t_content: form,
      t_buttons: [
        {
          t_id: 't_btnOk',
          t_caption: t_tr('OK', 'mailAddressEdit'),
          t_isDefault: true,
          t_validateBeforeClick: true,
          t_onClick: ({ t_dialog }) => {
            // The field's value may be no string, so it is converted before `plainSigns` gets it.
            const alias = plainSigns(String(form.t_getItem('alias')?.t_getValue()));
            // The callback takes a list, so the alias 'info' arrives as `['info']`. `t_scope`
            // becomes its `this`.
            dialog.t_callback?.t_function.call(dialog.t_callback.t_scope, [alias], true);
            t_dialog.t_hide();
          },
        },
        { t_caption: t_tr('Cancel', 'mailAddressEdit'), t_isCancel: true },
      ],
    }).t_addReferences({ t_form: form });
    form.t_addReferences({ t_toolbar: dialog.t_toolbar });
    // Reached through `this`, so `t_init` must be called as a method of `addAlias` and not as a
    // detached function.
    this.t_addControllers(dialog);
    return dialog;
  },

  t_addControllers(dialog: AliasDialog): void {
    dialog.t_applyParams = (params: { t_callback: AliasCallback }) => {
      dialog.t_callback = params.t_callback;
    };
    dialog.t_resetOnClose = () => dialog.t_form.t_reset();
  },
};

wam.t_dialogs.addAlias = addAlias;
