import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { getMetadata, ref } from "firebase/storage";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../../backend/startBackend";
import { withStore } from "../../../../backend/testing/storeData";
import { switchesOf } from "../../../../backend/testing/switches";
import {
  buildInvoiceScannerSourcePath,
  deleteInvoiceScannerSourceObject,
  resolveInvoiceSourceContentType,
  toInvoiceSourceFileName,
  uploadInvoiceScannerSource,
} from "./privateOriginals";

const scan = { scanId: "scan-0123456789abcdef", storageYear: "2026" };
const FINGERPRINT = "0123456789abcdef".repeat(4);
const invoice = (name = "Factura 01.PDF", type = "", bytes = 3) => new File(["x".repeat(bytes)], name, { type });

const limits = vi.hoisted(() => ({ uploadMs: 20_000 }));
vi.mock("../../../core/backend/awaitedWrites", async (importOriginal) => {
  const { awaitCloudWrite } = await importOriginal<typeof import("../../../core/backend/awaitedWrites")>();
  return { awaitCloudWrite: (write: () => Promise<unknown>) => awaitCloudWrite(write, limits.uploadMs) };
});

describe("in the cloud", () => {
  let backend: Backend;
  let ownerUid: string;
  beforeAll(async () => {
    backend = await startBackend({ port: 0 });
    vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
    const { backendAuth } = await import("../../../core/backend/backendAuth");
    const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
    ownerUid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
    await withStore(backend, ownerUid, (account) => account.set("stores", "s1", { name: "Sol" }));
  });
  afterAll(() => backend.close());

  test("an invoice's file is kept for its store, and can be deleted", async () => {
    const place = { ownerUid, storeId: "s1", profileInviteSessionId: "", ...scan };
    const kept = await uploadInvoiceScannerSource({
      ...place,
      file: invoice(),
      fingerprint: FINGERPRINT.toUpperCase(),
      createdAt: "2026-03-05T15:00:00.000Z",
    });
    const path = `invoiceScannerSources/${ownerUid}/s1/2026/${scan.scanId}/source.bin`;
    const expiresAt = "2028-03-05T15:00:00.000Z";
    expect(kept).toMatchObject({ path, contentType: "application/pdf", sizeBytes: 3, originalName: "Factura-01.PDF" });
    const { firebaseStorage } = await import("../../../core/backend/firebaseStorage");
    const file = ref(firebaseStorage, path);
    expect(await getMetadata(file)).toMatchObject({
      contentType: "application/pdf",
      cacheControl: "private, no-store, max-age=0",
      customMetadata: {
        ownerUid,
        storeId: "s1",
        documentFingerprint: FINGERPRINT,
        scanId: scan.scanId,
        sourceSha256: kept.sourceSha256,
        retentionExpiresAt: expiresAt,
        profileInviteSessionId: "",
        uploadedBy: "quorvi-invoice-scanner",
      },
    });
    expect(await deleteInvoiceScannerSourceObject(path)).toBe(true);
    await expect(getMetadata(file)).rejects.toThrow("storage/object-not-found");
  });

  test("a file that takes too long doesn't arrive later", async () => {
    const { firebaseStorage } = await import("../../../core/backend/firebaseStorage");
    const place = { ownerUid, storeId: "s1", profileInviteSessionId: "", ...scan };
    await switchesOf(backend).delayAnswers(1_000);
    limits.uploadMs = 100;
    const upload = uploadInvoiceScannerSource({ ...place, file: invoice(), fingerprint: FINGERPRINT });
    await expect(upload).rejects.toThrow("Tiempo de espera agotado");
    // This request is sent after the upload, so it is also answered after it.
    const file = ref(firebaseStorage, buildInvoiceScannerSourcePath(place));
    await expect(getMetadata(file)).rejects.toThrow("storage/object-not-found");
  });
});

test.each([["supplierInvoices/s1/2026/a.pdf"], ["invoiceScannerSources/ana/../../storeMedia/s1/a.png"], [""]])(
  "%j is no original, and stays",
  async (path) => {
    const deleteFile = vi.fn();
    expect(await deleteInvoiceScannerSourceObject(path, deleteFile)).toBe(false);
    expect(deleteFile).not.toHaveBeenCalled();
  },
);

test.each([
  ["La factura supera el límite seguro de 12 MB.", { file: invoice("a.pdf", "", 13 * 1_048_576) }],
  ["Formato no compatible. Usa XML, ZIP, PDF, JPEG, PNG o WebP.", { file: invoice("a.tiff", "image/tiff") }],
  ["invoice-scanner-fingerprint-invalid", { fingerprint: FINGERPRINT.slice(1) }],
  ["invoice-scanner-fingerprint-invalid", { fingerprint: `g${FINGERPRINT.slice(1)}` }],
  ["invoice-scanner-scan-id-invalid", { scanId: "too-short" }],
  ["invoice-scanner-storage-year-invalid", { storageYear: "26" }],
  ["invoice-scanner-storage-year-invalid", { storageYear: "2026a" }],
])("%s: nothing is stored", async (failure, fault) => {
  const storeFile = vi.fn();
  const place = { ownerUid: "ana", storeId: "s1", profileInviteSessionId: "", ...scan };
  const upload = uploadInvoiceScannerSource({
    ...place,
    file: invoice(),
    fingerprint: FINGERPRINT,
    ...fault,
    storeFile,
  });
  await expect(upload).rejects.toThrow(failure);
  expect(storeFile).not.toHaveBeenCalled();
});

test("two years after a leap day is the first of March", async () => {
  const { expiresAt } = await uploadInvoiceScannerSource({
    ownerUid: "ana",
    storeId: "s1",
    profileInviteSessionId: "",
    ...scan,
    file: invoice(),
    fingerprint: FINGERPRINT,
    createdAt: new Date(2024, 1, 29, 12).toISOString(),
    storeFile: async () => {},
  });
  expect(expiresAt).toBe(new Date(2026, 2, 1, 12).toISOString());
});

test("a path holds nothing that could lead elsewhere", () => {
  const place = { ownerUid: " ab c/d ", storeId: "..", storageYear: "2026", scanId: "x".repeat(160) };
  expect(buildInvoiceScannerSourcePath(place)).toBe(
    `invoiceScannerSources/ab-c-d/store/2026/${"x".repeat(110)}/source.bin`,
  );
});

test.each([
  ["Factura.XML", "text/xml", "text/xml"],
  ["Factura.XML", "text/plain", "application/xml"],
  ["factura.zip", "", "application/zip"],
  ["foto.JPG", "", "image/jpeg"],
  ["factura", "", ""],
])("%s of the type %j is kept as %j", (name, type, contentType) => {
  expect(resolveInvoiceSourceContentType(invoice(name, type))).toBe(contentType);
});

test.each([
  ["  ", "factura.pdf"],
  ["¿?", "factura.pdf"],
  ["-Señor Pan 1.pdf", "Se-or-Pan-1.pdf"],
  [`${"a".repeat(200)}.pdf`, `${"a".repeat(166)}.pdf`],
])("a file called %j is listed as %s", (name, listed) => {
  expect(toInvoiceSourceFileName(name)).toBe(listed);
});
