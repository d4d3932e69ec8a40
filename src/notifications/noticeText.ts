import { maskCredentials, redactDispatchText } from "../core/backend/notificationPayload";

/**
 * The longest text of a notice. Notices are stored on the device and can be read by people nearby, so the functions
 * below remove credentials and e-mail addresses.
 */
const MAX_TEXT_LENGTH = 180;

/** Returns the text with its line breaks. */
export function redactNotificationText(text: unknown, maxLength = MAX_TEXT_LENGTH): string {
  return maskEmails(maskCredentials(text)).slice(0, maxLength);
}

/** Returns the text on one line, for push messages and records of devices. */
export function redactPushText(text: unknown, maxLength = MAX_TEXT_LENGTH): string {
  return redactDispatchText(maskEmails(maskCredentials(text)), maxLength);
}

// Replaces e-mail addresses. The pattern only starts where an address can begin, because trying every letter would take
// long.
function maskEmails(text: string): string {
  return text.replace(/(^|[^\w.%+-])[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi, "$1[email]");
}
