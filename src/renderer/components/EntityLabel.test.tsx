// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { EntityLabel } from './EntityLabel.tsx';

// The cases render into one shared document, so each tree is unmounted before the next one comes.
afterEach(cleanup);

// Digits within a name must not start the details: the 2000 of Expo 2000 has four characters, and
// a number needs six.
it.each([
  ['Anna Berg anna.berg@example.org 1980-03-04', 'anna.berg@example.org 1980-03-04'],
  ['Anna Berg 04.03.1980', '04.03.1980'],
  ['Studio 54 Metallbau GmbH HRB 61621 DE', 'HRB 61621 DE'],
  ['Expo 2000 Limited 02950224 GB', '02950224 GB'],
  ['Expo 2000 Limited', ''],
  ['anna.berg@example.org', ''], // all there is stands for the name
])('puts the name of %j before the rest', (label, details) => {
  const { container } = render(<EntityLabel label={label} />);
  expect(container.textContent).toBe(label);
  expect(container.querySelector('small')?.textContent ?? '').toBe(details);
});
