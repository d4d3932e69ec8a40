const NOBODY = "function makers() {\n      return [];";

/**
 * Returns `firestore.rules` or `storage.rules` as a project gets them, with the addresses of Quorvi's own staff. Rules
 * can't read the setting that tells the site and its functions who they are.
 */
export function nameMakers(rules: string, emails: readonly string[]): string {
  if (!rules.includes(NOBODY)) throw new Error("The rules have no place for the makers' addresses.");
  return rules.replace(NOBODY, () => NOBODY.replace("[]", JSON.stringify(emails)));
}
