import { Link, type LinkProps } from '@tanstack/react-router';
import { Button } from '../../components/ui/Button.tsx';

/** The way from a notice to another page. */
export function LinkButton({ to, label }: { to: LinkProps['to']; label: string }) {
  return (
    <Button variant="outline" size="sm" asChild>
      <Link to={to}>{label}</Link>
    </Button>
  );
}
