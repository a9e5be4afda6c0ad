import { useEffect, useRef } from 'react';
import { drawScene, moveNodes, scatterNodes } from './resolve-scene.ts';
import { useMayLoop } from './use-may-loop.ts';

/** Decoration: a standing picture for those who want no motion. */
export function ResolveAnimation({ height = 300 }: { height?: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const mayLoop = useMayLoop();

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const size = { width: 0, height };
    const fitWidth = () => {
      const ratio = devicePixelRatio || 1;
      size.width = context.canvas.clientWidth || 480;
      context.canvas.width = size.width * ratio;
      context.canvas.height = height * ratio;
      context.scale(ratio, ratio);
    };
    fitWidth();
    const nodes = scatterNodes(size);
    let time = 0;
    let frame = 0;
    const draw = () => {
      time += 0.004;
      moveNodes(nodes, size);
      drawScene(context, nodes, size, time);
      if (mayLoop) frame = requestAnimationFrame(draw);
    };
    draw();
    const onResize = () => {
      fitWidth();
      drawScene(context, nodes, size, time);
    };
    window.addEventListener('resize', onResize);
    return () => {
      cancelAnimationFrame(frame);
      window.removeEventListener('resize', onResize);
    };
  }, [height, mayLoop]);

  return <canvas ref={canvas} className="vr-home-animation" style={{ height }} aria-hidden />;
}
