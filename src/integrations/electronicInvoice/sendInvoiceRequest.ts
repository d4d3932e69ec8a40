import { electronicInvoiceEndpoint } from "../../core/settings/deploymentSettings";
import type { ElectronicInvoicePilotPayload } from "./invoicePayload";

/** What the service answered, for somebody who reads it. */
export interface ElectronicInvoicePilotResponse {
  /** Of HTTP. */
  status: number;
  ok: boolean;
  text: string;
  /** There was more of it. */
  truncated: boolean;
}

export const ELECTRONIC_INVOICE_RESPONSE_LIMIT_BYTES = 128 * 1_024;

/** Once: an invoice that was sent twice may exist twice. */
export async function sendElectronicInvoiceRequest(
  payload: ElectronicInvoicePilotPayload,
  signal: AbortSignal,
): Promise<ElectronicInvoicePilotResponse> {
  const response = await fetch(electronicInvoiceEndpoint, {
    method: "POST",
    headers: { "Content-Type": "application/json", Accept: "application/json" },
    body: JSON.stringify(payload),
    credentials: "omit",
    cache: "no-store",
    redirect: "error",
    referrerPolicy: "no-referrer",
    signal,
  });
  const { status, ok } = response;
  const { text, truncated } = await readBeginning(response);
  return { status, ok, text: (truncated ? text : formatJson(text)) || "(Respuesta vacía)", truncated };
}

async function readBeginning({ body }: Response): Promise<{ text: string; truncated: boolean }> {
  const decoder = new TextDecoder();
  const reader = body?.getReader();
  let [text, free] = ["", ELECTRONIC_INVOICE_RESPONSE_LIMIT_BYTES];
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    text += decoder.decode(part.value.subarray(0, free), { stream: true });
    free -= part.value.length;
    if (free < 0) {
      // What is left of it may never end.
      void reader?.cancel().catch(() => {});
      return { text, truncated: true };
    }
  }
  return { text: text + decoder.decode(), truncated: false };
}

function formatJson(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    return text;
  }
}
