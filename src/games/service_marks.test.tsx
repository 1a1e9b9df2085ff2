import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { ServiceTagRow } from './service_marks';

it('leaves out service types without a tag, and renders nothing if none is left', () => {
  const { container, rerender } = render(<ServiceTagRow serviceTypes={[' coaching ', 'OTHER']} />);
  expect(container.textContent).toBe('练');
  rerender(<ServiceTagRow serviceTypes={['OTHER']} />);
  expect(container.firstChild).toBeNull();
});
