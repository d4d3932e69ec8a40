import { maskCredentials, redactDispatchText } from "../core/backend/notificationPayload";

/** Notices are read over people's shoulders, and kept on the device: no credential and no address stands in them. */
const MAX_TEXT_LENGTH = 180;

/** Keeps its lines. */
export function redactNotificationText(text: unknown, maxLength = MAX_TEXT_LENGTH): string {
  return maskEmails(maskCredentials(text)).slice(0, maxLength);
}

/** One line, as it goes into pushes and the records of devices. */
export function redactPushText(text: unknown, maxLength = MAX_TEXT_LENGTH): string {
  return redactDispatchText(maskEmails(maskCredentials(text)), maxLength);
}

// An address begins where the text before it can't belong to it: looking on from every letter would take long.
function maskEmails(text: string): string {
  return text.replace(/(?<![\w.%+-])[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi, "[email]");
}
