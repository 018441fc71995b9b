// The widget classes in the form in which applications derive from them.
import * as base from './BaseComponent.ts';
import * as widget from './BaseWidget.ts';
import * as dialog from './Dialog.ts';
import * as form from './Form.ts';
import * as grid from './grid/Grid.ts';
import * as layout from './Layout.ts';
import * as tabPage from './TabPage.ts';
import * as toolbar from './Toolbar.ts';

/**
 * Each constant bears the name of the class it is made from, which is why the modules are imported
 * as namespaces. These are values only: a type annotation needs the class from its own module.
 */
export const _T_BaseComponent = base.asFunction(base._T_BaseComponent);
export const _T_BaseWidget = base.asFunction(widget._T_BaseWidget);
export const T_Dialog = base.asFunction(dialog.T_Dialog);
export const T_Form = base.asFunction(form.T_Form);
export const T_Grid = base.asFunction(grid.T_Grid);
export const T_Layout = base.asFunction(layout.T_Layout);
export const T_TabPage = base.asFunction(tabPage.T_TabPage);
export const T_Toolbar = base.asFunction(toolbar.T_Toolbar);
