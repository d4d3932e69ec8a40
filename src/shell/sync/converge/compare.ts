import { hasSameContent } from "../../../core/rules/fingerprint";
import { isRestoredCopy } from "../../../local-first/recordStamps";
import { findOnDevice, type Kind } from "./kinds";
import type { Lab, Row } from "./lab";

interface Copy {
  place: string;
  row: Row | undefined;
}

/** The record as the cloud and both devices have it. A device where a person still has to decide isn't asked. */
export async function listCopies(lab: Lab, kind: Kind, id: string): Promise<[cloud: Copy, ...devices: Copy[]]> {
  const cloud = (await lab.readCloud(kind.collection)).find((row) => row.id === id);
  const copies: [Copy, ...Copy[]] = [{ place: "the cloud", row: cloud }];
  for (const { name, application } of lab.devices) {
    const row = await findOnDevice(application, kind, id);
    const waiting = await application.listWaiting();
    const isUndecided = waiting.some(({ entityId, status }) => entityId === id && status === "conflict");
    // What came back from a backup is only there, until somebody changes it.
    const isOnlyHere = row !== undefined && isRestoredCopy(row);
    if (!isUndecided && !isOnlyHere) copies.push({ place: name, row });
  }
  return copies;
}

/** Tells of fragments, and of copies that differ. */
export function findDivergence([cloud, ...others]: readonly [Copy, ...Copy[]], { required, fields }: Kind) {
  const fragments = [cloud, ...others].flatMap(({ place, row }) => {
    const missing = row ? required.filter((field) => (row[field] ?? "") === "") : [];
    return missing.length > 0 ? [`${place} has a fragment without ${missing.join(", ")}`] : [];
  });
  const differences = others.flatMap(({ place, row }) => {
    if (!row && !cloud.row) return [];
    if (!row || !cloud.row) return [`only ${row ? place : cloud.place} has it`];
    const changed = [...required, ...(fields ?? [])].filter((field) => !hasSameContent(row[field], cloud.row?.[field]));
    return changed.map((field) => `${place} has ${field} "${row[field]}", and the cloud "${cloud.row?.[field]}"`);
  });
  return [...fragments, ...differences];
}
