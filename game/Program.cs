using Taloran;
using Taloran.Backend;
using Taloran.Server;

// Each program is entered through a method of its own, so that a server never loads what draws and plays sounds.
return args switch
{
    ["server"] => ServerProgram.Run(),
    ["backend", .. var options] => await BackendProgram.Run(options),
    ["sandbox"] => GameProgram.RunSandbox(),
    _ => GameProgram.RunGame(),
};
