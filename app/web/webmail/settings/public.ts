// The contract for settings pages that other modules bring. Import it from the page's own, lazily loaded files only.
export { AbstractSettingsController, type SaveResult } from './AbstractSettingsController.ts';
export { SettingsPanel, type SettingsPanelConfig } from './SettingsPanel.ts';
export { dependent, Note, Section } from './sections.ts';
