/*
 * Uploads the files of events and makes attachments that go on holding their `File`. By that
 * `file`, `hasNewFiles` recognises them later and `uploadAgain` can send them once more, each
 * under a new id. An outcome other than `uploaded` is handed back as it came.
 */
import { formatAttachmentUrl } from '../../common/attachments/formatAttachmentUrl.ts';
import { type UploadFileOptions, type UploadOutcome, uploadFile } from '../../common/uploads/uploadFile.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import type { EventAttachment, OccurrenceValues } from '../data/occurrenceFields.ts';

type NotUploaded = Exclude<UploadOutcome, { status: 'uploaded' }>;

/** Uploads a file for an event. Telling the user of a failure is left to the caller. */
export async function uploadEventFile(
  file: File,
  options: Pick<UploadFileOptions, 'signal' | 'onProgress'> = {},
): Promise<{ status: 'uploaded'; attachment: EventAttachment } | NotUploaded> {
  const targetUser = getMyMail().address;
  const outcome = await uploadFile(file, { ...options, targetUser, quiet: true });
  if (outcome.status !== 'uploaded') return outcome;
  const { id, contentType } = outcome.fileUpload;
  const url = formatAttachmentUrl(outcome.fileUpload, targetUser);
  return {
    status: 'uploaded',
    attachment: { id, url, name: file.name, size: file.size, contentType, contentId: '', file },
  };
}

export const hasNewFiles = ({ attachments = [] }: OccurrenceValues): boolean => attachments.some(({ file }) => file);

/** The same list with fresh uploads of its new files; ends at the first failure. */
export async function uploadAgain(
  given: readonly EventAttachment[],
): Promise<{ status: 'uploaded'; attachments: EventAttachment[] } | NotUploaded> {
  const attachments: EventAttachment[] = [];
  // One after another, so the result keeps the order of `given` and nothing is sent after a
  // failure. If the second of three new files fails, the third is not tried, and the first one's
  // new id is not returned. Attachments without a `file` pass through unchanged.
  for (const attachment of given) {
    const outcome = attachment.file && (await uploadEventFile(attachment.file));
    if (outcome && outcome.status !== 'uploaded') return outcome;
    attachments.push(outcome?.attachment ?? attachment);
  }
  return { status: 'uploaded', attachments };
}
