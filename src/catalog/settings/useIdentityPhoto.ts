import { useEffect, useState } from "react";
import { loadVerificationMediaObjectUrl } from "../../core/backend/storeMedia";

/**
 * Loads a photo that proves an owner's identity. It has no public address, so it is read with the rights of the
 * signed-in person and released when it is no longer shown. Undefined while it loads, empty if it isn't available.
 */
export function useIdentityPhoto(path: string): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let isWanted = true;
    const loading = loadVerificationMediaObjectUrl(path);
    void loading.then((loaded) => isWanted && setAddress(loaded));
    return () => {
      isWanted = false;
      setAddress(undefined);
      void loading.then((loaded) => loaded && URL.revokeObjectURL(loaded));
    };
  }, [path]);
  return address;
}
