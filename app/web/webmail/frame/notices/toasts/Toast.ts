import type { ListRecord } from '../../../../ui/lists/ListData.ts';
import type { Markup } from '../../../../ui/render.ts';

export type ToastType = 'info' | 'warning' | 'error';

/** A notice that stays until the user or the program takes it away. */
export interface Toast extends ListRecord {
  /** Plain text; markup must be a template. */
  msg: Markup;
  type: ToastType;
  /** True: that of the type. A text: the class of another one. */
  icon: boolean | string;
  hasDismissBtn: boolean;
  /** Without it there is no button to act. */
  buttonText: string | undefined;
  /** The priority of the type: the toast with the highest one is shown. */
  groupType: number;
  /** When it was made; of equal weight the newest one is seen. */
  priority: number;
}

export type ToastValues = Partial<Pick<Toast, 'msg' | 'type' | 'icon' | 'hasDismissBtn' | 'buttonText'>>;

export const typeMap: Readonly<Record<ToastType, number>> = { error: 4, warning: 2, info: 0 };

export function createToast(id: string, values: ToastValues): Toast {
  const toast: Toast = {
    id,
    msg: '',
    type: 'info',
    icon: true,
    hasDismissBtn: true,
    buttonText: undefined,
    groupType: 0,
    priority: Date.now(),
  };
  return changeToast(toast, values);
}

export function changeToast(toast: Toast, values: ToastValues): Toast {
  const { msg, type, icon, hasDismissBtn, buttonText } = { ...toast, ...values };
  // a host may send more, and any text as the type
  const known = Object.hasOwn(typeMap, type) ? type : 'info';
  return Object.assign(toast, { msg, type: known, icon, hasDismissBtn, buttonText, groupType: typeMap[known] });
}
