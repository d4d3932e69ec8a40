import { isValidName } from "./documents";
import { invalidInput } from "./invalidInput";

/**
 * A place in the protocol's full form, such as "projects/p/databases/(default)/documents/stores/one". The backend
 * serves any project, and uses the part after the root as the path.
 */
export interface ResourceName {
  root: string;
  path: string;
}

const RESOURCE_NAME = /^(projects\/[^/]+\/databases\/\(default\)\/documents)(?:\/(.+))?$/s;

export function readDocumentName(name: unknown): ResourceName {
  const resource = readParentName(name);
  if (!resource.path) throw invalidInput(name, "the name of a document");
  return resource;
}

/** Reads the name of what contains a collection: a document, or the root, whose path is empty. */
export function readParentName(name: unknown): ResourceName {
  const [, root, path = ""] = (typeof name === "string" && RESOURCE_NAME.exec(name)) || [];
  const parts = path ? path.split("/") : [];
  if (!root || parts.length % 2 !== 0 || !parts.every(isValidName)) {
    throw invalidInput(name, "the name of a document");
  }
  return { root, path };
}
