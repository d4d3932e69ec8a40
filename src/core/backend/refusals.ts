import { isDeviceOnline, OFFLINE } from "../native/deviceNetwork";
import { toFields } from "../rules/cloudValues";
import { toText } from "../rules/text";

/** Errors after which nobody can tell whether the request was carried out. */
const UNANSWERED = ["functions/unavailable", "functions/internal", "functions/deadline-exceeded"];

export const isUnanswered = (error: unknown) => UNANSWERED.includes((error as { code?: string }).code ?? "");

/** What one of the cloud's functions says about why it refuses; empty when there was no answer. */
export function readRefusal(error: unknown): string {
  const { code, message = "" } = error as { code?: string; message?: string };
  return code?.startsWith("functions/") && !isUnanswered(error) ? message : "";
}

/** What a person reads when no answer came: that there is no network, where that is known. */
export const explainNoAnswer = (usual: string): string => (isDeviceOnline() ? usual : OFFLINE);

/**
 * What a person reads about a failure. If the cloud didn't answer, the client's own message isn't used: it speaks of
 * payments, whatever was asked for.
 */
export function describeFailure(error: unknown, usual: string): string {
  if (!(error instanceof Error)) return usual;
  if (isUnanswered(error)) return explainNoAnswer(usual);
  return error.message.trim() || usual;
}

/** The code that tells a page what to do about a refusal; empty without one. */
export const readRefusalCode = (error: unknown) => toText(toFields(toFields(error).details).code);
