import { ServiceError } from "../errors";

/**
 * Refuses what a client sent in place of, for example, "the name of a document". Only texts are quoted, since anything
 * else may be endless.
 */
export function invalidInput(input: unknown, expected: string): ServiceError {
  const quoted = typeof input === "string" ? `"${input.slice(0, 200)}"` : `A value of type ${typeof input}`;
  return new ServiceError("INVALID_ARGUMENT", `${quoted} is not ${expected}.`);
}
