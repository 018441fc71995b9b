/*
 * Loads the gallery's code only when the command runs.
 */
import type { AttachmentCommands } from '../attachmentCommands.ts';

export const slideshowCommands: AttachmentCommands = {
  viewSlideshow: async (pictures) => (await import('./AttachmentGalleryController.ts')).showSlideshow(pictures),
};
