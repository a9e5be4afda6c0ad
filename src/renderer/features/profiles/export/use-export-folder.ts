import { useState } from 'react';
import { vandrelBridge } from '../../../lib/bridge.ts';

const STORED_AS = 'vr.data-export.dir';

/** The folder that was chosen last, also on earlier days. */
export function useExportFolder() {
  const [folder, setFolder] = useState(readFolder);
  const chooseFolder = async () => {
    const chosen = await vandrelBridge().fs.pickDirectory(folder ?? undefined);
    if (chosen === null) return;
    setFolder(chosen);
    try {
      localStorage.setItem(STORED_AS, chosen);
    } catch {
      // A full or blocked storage: the folder holds for this page.
    }
  };
  return { folder, chooseFolder };
}

function readFolder(): string | null {
  try {
    return localStorage.getItem(STORED_AS);
  } catch {
    return null;
  }
}
