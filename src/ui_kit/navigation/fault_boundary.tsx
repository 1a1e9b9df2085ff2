import { Component, type ReactNode } from 'react';

interface FaultBoundaryProps {
  /** Called after an error. The replacement can offer a retry. */
  onFault?: () => void;
  /** Replaces the broken content. */
  instead?: ReactNode;
  children: ReactNode;
}

/** Limits an error to one page, row or message. */
export class FaultBoundary extends Component<FaultBoundaryProps, { isBroken: boolean }> {
  override state = { isBroken: false };

  static getDerivedStateFromError = () => ({ isBroken: true });

  override componentDidCatch() {
    this.props.onFault?.();
  }

  override render() {
    return this.state.isBroken ? this.props.instead : this.props.children;
  }
}
