import { ServiceError } from "../errors";
import { parseJsonRecord } from "../exchange";

/**
 * Splits a body into a file's description and its bytes. The description is a JSON part, the bytes are the next one,
 * and each part has headers of its own.
 */
export function parseMultipart(
  body: Buffer,
  contentType = "",
): { description: Record<string, unknown>; bytes: Buffer } {
  const boundary = /boundary="?([^";]+)"?/.exec(contentType)?.[1];
  const delimiter = `\r\n--${boundary}`;
  const jsonStart = body.indexOf("\r\n\r\n") + 4;
  const jsonEnd = body.indexOf(delimiter, jsonStart);
  const bytesStart = body.indexOf("\r\n\r\n", jsonEnd + delimiter.length) + 4;
  const bytesEnd = body.lastIndexOf(`${delimiter}--`);
  if (!boundary || jsonStart < 4 || jsonEnd < 0 || bytesStart < 4 || bytesEnd < bytesStart) {
    throw new ServiceError("INVALID_ARGUMENT", "The upload is not a complete multipart body.");
  }
  return {
    description: parseJsonRecord(body.toString("utf8", jsonStart, jsonEnd)),
    bytes: body.subarray(bytesStart, bytesEnd),
  };
}
