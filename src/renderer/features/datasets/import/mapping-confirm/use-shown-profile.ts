import { useEffect, useState } from 'react';
import type { ColumnKind, FilterChip } from '../../../../../shared/column-profile.ts';
import type { FileProfile, FileRow } from '../../../../../shared/file-profile.ts';
import { vandrelBridge } from '../../../../lib/bridge.ts';

/** A word that is being typed asks once. */
const QUIET_MS = 120;
const PAGE = 200;

interface ProfileRequest {
  filters: FilterChip[];
  /** Of mapped columns: that of their field. */
  kinds: Record<string, ColumnKind>;
}

interface ShownRows {
  profile: FileProfile;
  rows: readonly FileRow[];
  isLoading: boolean;
}

/** The file as it looks through the filters, with the rows that have been loaded of it. */
export function useShownProfile(file: FileProfile, request: ProfileRequest) {
  const { profile, filters } = useProfile(file, JSON.stringify(request));
  const [loaded, setLoaded] = useState<ShownRows>({ profile, rows: profile.preview, isLoading: false });
  // Rows of an earlier profile are none of this one.
  const shown = loaded.profile === profile ? loaded : { profile, rows: profile.preview, isLoading: false };
  const hasMore = shown.rows.length < profile.totalRows;

  const loadMore = async () => {
    if (shown.isLoading || !hasMore) return;
    setLoaded({ ...shown, isLoading: true });
    const { rows } = await vandrelBridge()
      .fs.previewRows(file.filePath, filters, shown.rows.length, PAGE)
      .catch((error) => {
        console.error('[mapping] failed to load more rows', error);
        return { rows: [] };
      });
    setLoaded((latest) =>
      latest.profile === profile ? { profile, rows: [...shown.rows, ...rows], isLoading: false } : latest,
    );
  };
  return { profile, rows: shown.rows, hasMore, isLoading: shown.isLoading, loadMore };
}

/** The last good answer; without filters and kinds, the file as it was read first. The request is JSON. */
function useProfile(file: FileProfile, request: string): { profile: FileProfile; filters: FilterChip[] } {
  const [answer, setAnswer] = useState({ profile: file, filters: [] as FilterChip[] });
  useEffect(() => {
    const { filters, kinds }: ProfileRequest = JSON.parse(request);
    if (filters.length === 0 && Object.keys(kinds).length === 0) {
      setAnswer({ profile: file, filters });
      return;
    }
    let isWanted = true;
    const timer = setTimeout(async () => {
      try {
        const profile = await vandrelBridge().fs.profileFile(file.filePath, filters, kinds);
        if (isWanted) setAnswer({ profile, filters });
      } catch (error) {
        console.error('[mapping] failed to profile the file', error);
      }
    }, QUIET_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [file, request]);
  return answer;
}
